import { Eye, Megaphone, Plus, Power } from 'lucide-react';
import { useMemo, useState } from 'react';
import { formatChineseDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDialog } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminAnnouncement } from '#core/api/admin/announcements.ts';
import { AnnouncementForm } from './AnnouncementForm.tsx';
import { useAdminAnnouncements, useEndAdminAnnouncement } from './announcementQueries.ts';

const factColumns: AdminColumn<AdminAnnouncement>[] = [
  {
    id: 'title',
    header: '公告',
    size: 360,
    cell: ({ id, title, summary }) => (
      <div data-testid={`announcement-item-${id}`} className="flex items-center gap-2.5">
        <Megaphone className="text-muted size-4 shrink-0" />
        <div className="min-w-0">
          <TwoLines first={title} second={summary} />
        </div>
      </div>
    ),
  },
  {
    id: 'status',
    header: '状态',
    size: 88,
    cell: ({ isActive }) => (
      <AdminBadge variant={isActive ? 'success' : 'default'}>{isActive ? '生效中' : '已下线'}</AdminBadge>
    ),
  },
  { id: 'highlights', header: '亮点', size: 80, align: 'right', cell: ({ highlights }) => highlights.length },
  { id: 'createdAt', header: '创建时间', size: 160, cell: ({ createdAt }) => formatChineseDateTime(createdAt) },
];

export function AdminAnnouncements() {
  const announcements = useAdminAnnouncements();
  const { mutate: end, isPending } = useEndAdminAnnouncement();
  const [form, setForm] = useState<{ announcement?: AdminAnnouncement } | null>(null);
  const [previewed, setPreviewed] = useState<AdminAnnouncement | null>(null);
  const closeForm = () => setForm(null);

  const columns = useMemo(() => {
    const cell = (announcement: AdminAnnouncement) => (
      <div className="flex gap-1">
        <AdminIconButton label="预览" icon={Eye} onClick={() => setPreviewed(announcement)} />
        <AdminButton variant="ghost" size="xs" onClick={() => setForm({ announcement })}>
          编辑
        </AdminButton>
        {announcement.isActive && (
          <AdminIconButton
            label="下线"
            icon={Power}
            isDestructive
            disabled={isPending}
            onClick={() => end(announcement.id)}
          />
        )}
      </div>
    );
    return [...factColumns, { id: 'actions', header: '操作', size: 160, cell }];
  }, [isPending, end]);
  const table = useAdminTable({ data: announcements.data, columns });

  return (
    <AdminPage
      testId="admin-announcements"
      title="公告管理"
      description="创建和管理用户公告弹窗"
      actions={
        <AdminButton data-testid="announcement-create-btn" onClick={() => setForm({})}>
          <Plus />
          新建公告
        </AdminButton>
      }
    >
      {announcements.data && (
        <AdminToolbar className="text-muted justify-between text-xs">
          共 {announcements.data.length} 条公告
          <AdminBadge variant="success">
            生效中 {announcements.data.filter(({ isActive }) => isActive).length}
          </AdminBadge>
        </AdminToolbar>
      )}
      <AdminQueryState query={announcements} empty={<AdminEmptyState title="暂无公告" />}>
        {() => <AdminDataTable table={table} />}
      </AdminQueryState>

      <AdminDialog isOpen={form !== null} onClose={closeForm} title={form?.announcement ? '编辑公告' : '新建公告'}>
        <AnnouncementForm announcement={form?.announcement} onClose={closeForm} />
      </AdminDialog>
      <AdminDialog isOpen={previewed !== null} onClose={() => setPreviewed(null)} title="公告预览">
        <div className="bg-page space-y-2 rounded-lg p-4">
          <h3 className="text-sm">{previewed?.title}</h3>
          {previewed?.summary && <p className="text-muted">{previewed.summary}</p>}
          <ul className="list-disc space-y-1 pl-4 empty:hidden">
            {previewed?.highlights.map((highlight, index) => (
              <li key={index}>{highlight}</li>
            ))}
          </ul>
        </div>
      </AdminDialog>
    </AdminPage>
  );
}
