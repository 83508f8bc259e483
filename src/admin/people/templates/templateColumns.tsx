import { InitialAvatar } from '#admin/frame/drawers/InitialAvatar.tsx';
import { formatAdminDate, formatAdminRelativeTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminCharacterTemplateRow } from '#core/api/admin/templates.ts';

function templatePlacements({ status, visibleInOnboarding }: AdminCharacterTemplateRow) {
  const isPublished = status === 'published';
  return [
    { label: '发现页', isActive: isPublished },
    { label: 'Onboarding', isActive: isPublished && visibleInOnboarding },
    { label: '创建角色', isActive: isPublished },
  ];
}

export const TEMPLATE_COLUMNS: AdminColumn<AdminCharacterTemplateRow>[] = [
  {
    id: 'avatar',
    header: <span className="sr-only">头像</span>,
    size: 40,
    className: 'pr-0',
    cell: ({ avatarUrl, name }) => <InitialAvatar src={avatarUrl} name={name} className="size-7 rounded-md" />,
  },
  {
    id: 'name',
    header: '名称',
    menuLabel: '名称',
    size: 160,
    className: 'max-w-56',
    cell: ({ name, parentTemplateId }) => (
      <>
        <span className="font-medium">{name}</span>
        {parentTemplateId && <span className="text-2xs text-muted ml-1">(变体)</span>}
      </>
    ),
  },
  {
    id: 'origin',
    header: '来源',
    menuLabel: '来源',
    size: 80,
    cell: ({ origin }) =>
      origin === 'official' ? <AdminBadge>官方</AdminBadge> : <AdminBadge className="bg-transparent">用户</AdminBadge>,
  },
  {
    id: 'locations',
    header: '展示位置',
    menuLabel: '展示位置',
    size: 200,
    cell: (template) => (
      <div className="flex gap-1">
        {templatePlacements(template).map(({ label, isActive }) => (
          <AdminBadge key={label} variant={isActive ? 'success' : 'default'} className="shrink-0">
            {isActive ? label : <s>{label}</s>}
          </AdminBadge>
        ))}
      </div>
    ),
  },
  {
    id: 'claimCount',
    header: '申领数',
    menuLabel: '申领数',
    size: 70,
    align: 'right',
    cell: (template) => template.claimCount,
  },
  {
    id: 'agentCount',
    header: '实例数',
    menuLabel: '实例数',
    size: 70,
    align: 'right',
    cell: (template) => template.agentCount ?? '-',
  },
  {
    id: 'category',
    header: '分类',
    menuLabel: '分类',
    size: 90,
    className: 'max-w-40',
    startsHidden: true,
    cell: (template) => template.category || '-',
  },
  {
    id: 'sortWeight',
    header: '权重',
    menuLabel: '权重',
    size: 60,
    align: 'right',
    startsHidden: true,
    cell: (template) => template.sortWeight,
  },
  {
    id: 'updatedAt',
    header: '更新时间',
    menuLabel: '更新时间',
    size: 140,
    cell: ({ updatedAt }) => (
      <TwoLines first={formatAdminRelativeTime(updatedAt)} second={formatAdminDate(updatedAt)} />
    ),
  },
];
