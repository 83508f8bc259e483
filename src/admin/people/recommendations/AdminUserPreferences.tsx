import { Sparkles } from 'lucide-react';
import { useMemo, useState } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar, AdminToolbarActions, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminUserPreferenceItem } from '#core/api/admin/classifications.ts';
import { useAdminUserPreferences } from './classificationQueries.ts';
import { filterUserPreferences } from './listFilters.ts';
import { RecommendationPreviewDialog } from './RecommendationPreviewDialog.tsx';

const PAGE_SIZE = 20;
const PREFERENCE_FILTERS = labelTable({ all: '全部', with: '有偏好', without: '无偏好' }).options;

const columns: AdminColumn<AdminUserPreferenceItem>[] = [
  { id: 'nickname', header: '昵称', size: 120, className: 'font-medium', cell: ({ nickname }) => nickname ?? '未设置' },
  { id: 'phone', header: '手机', size: 120, className: 'text-muted tabular-nums', cell: ({ phone }) => phone ?? '-' },
  {
    id: 'contentDirections',
    header: '内容方向',
    size: 200,
    cell: (user) => <BadgeList labels={user.contentDirections} variant="accent" empty="-" />,
  },
  {
    id: 'personalityTypes',
    header: '人格气质',
    size: 200,
    cell: (user) => <BadgeList labels={user.personalityTypes} variant="warning" empty="-" />,
  },
  {
    id: 'status',
    header: '状态',
    size: 80,
    cell: (user) =>
      user.hasPreferences ? <AdminBadge variant="success">已设置</AdminBadge> : <AdminBadge>未设置</AdminBadge>,
  },
];

function UserPreferenceDetail({ user }: { user: AdminUserPreferenceItem }) {
  const [isPreviewOpen, setPreviewOpen] = useState(false);
  return (
    <div className="flex flex-col items-start gap-5">
      <div className="text-muted space-y-1 text-xs wrap-anywhere">
        <p>ID: {user.id}</p>
        <p>手机: {user.phone ?? '-'}</p>
      </div>
      <AdminField isGroup label="内容方向偏好">
        <BadgeList labels={user.contentDirections} variant="accent" empty="未设置" />
      </AdminField>
      <AdminField isGroup label="人格气质偏好">
        <BadgeList labels={user.personalityTypes} variant="warning" empty="未设置" />
      </AdminField>
      {user.hasPreferences && (
        <AdminButton onClick={() => setPreviewOpen(true)}>
          <Sparkles />
          查看推荐预览
        </AdminButton>
      )}
      {isPreviewOpen && (
        <RecommendationPreviewDialog
          userId={user.id}
          userName={user.nickname ?? user.id.slice(0, 8)}
          onClose={() => setPreviewOpen(false)}
        />
      )}
    </div>
  );
}

export function AdminUserPreferences() {
  const preferences = useAdminUserPreferences();
  const [filters, setFilters] = useState({ preference: 'all', search: '' });
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const { items, total = 0, withPreferences = 0 } = preferences.data ?? {};
  const shown = useMemo(() => items && filterUserPreferences(items, filters), [items, filters]);
  const table = useAdminTable({ data: shown, columns, pageSize: PAGE_SIZE, filters });
  const selected = items?.find(({ id }) => id === selectedId);

  if (preferences.isPending) return <AdminLoadingState />;
  return (
    <AdminPage
      testId="admin-user-preferences"
      title="用户偏好"
      description={preferences.isLoadingError ? undefined : `共 ${total} 个用户，${withPreferences} 个已设置偏好`}
    >
      <AdminToolbar>
        <AdminToolbarSearch
          testId="admin-user-preferences-search"
          placeholder="搜索昵称/手机号…"
          value={filters.search}
          onChange={(search) => setFilters({ ...filters, search })}
        />
        <AdminToolbarActions>
          <AdminSelect
            aria-label="偏好状态筛选"
            options={PREFERENCE_FILTERS}
            value={filters.preference}
            onValueChange={(preference) => setFilters({ ...filters, preference })}
          />
        </AdminToolbarActions>
      </AdminToolbar>
      <AdminQueryState query={preferences} errorText="数据加载失败">
        {() => (
          <AdminDataTable
            table={table}
            onRowClick={({ id }) => setSelectedId(id)}
            isRowActive={({ id }) => id === selectedId}
          />
        )}
      </AdminQueryState>
      <AdminDataTablePagination table={table} />
      <AdminSideDrawer
        testId="admin-user-pref-drawer"
        title={selected?.nickname ?? '用户偏好详情'}
        isOpen={selected !== undefined}
        onClose={() => setSelectedId(null)}
      >
        {selected && <UserPreferenceDetail key={selected.id} user={selected} />}
      </AdminSideDrawer>
    </AdminPage>
  );
}
