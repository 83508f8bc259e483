import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { CopyButton } from '#admin/frame/widgets/CopyButton.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { ModelPackage } from '#core/api/admin/modelPackages.ts';
import { creditLines, multiplierLine } from './packagePrices.ts';

export const packageColumns = (
  baseline: ModelPackage | undefined,
  onEdit: (packageId: string) => void,
): AdminColumn<ModelPackage>[] => [
  {
    id: 'name',
    header: '套餐',
    cell: ({ name, slug, description }) => (
      <>
        <div className="truncate font-medium">{name}</div>
        <div className="text-2xs text-muted flex items-center">
          <code className="truncate">{slug}</code>
          <CopyButton text={slug} label="复制套餐标识符" />
        </div>
        {description && <div className="text-2xs text-muted truncate">{description}</div>}
      </>
    ),
  },
  {
    id: 'price',
    header: '价格',
    cell: (record) => (
      <>
        <div className="truncate">{record.priceLabel ?? '-'}</div>
        {[...creditLines(record), multiplierLine(record, baseline)].map((line) => (
          <div key={line} className="text-2xs text-muted truncate">
            {line}
          </div>
        ))}
      </>
    ),
  },
  {
    id: 'status',
    header: '状态',
    cell: ({ enabled, isDefault }) => (
      <span className="flex gap-1">
        <AdminBadge variant={enabled ? 'success' : 'default'}>{enabled ? '上架' : '停用'}</AdminBadge>
        {isDefault && <AdminBadge variant="accent">默认</AdminBadge>}
      </span>
    ),
  },
  { id: 'items', header: '模型场景', cell: ({ items }) => <TwoLines first={items.length} second="已配置调用场景" /> },
  { id: 'sortOrder', header: '排序', align: 'right', cell: ({ sortOrder }) => sortOrder },
  { id: 'updatedAt', header: '更新时间', cell: ({ updatedAt }) => formatAdminDateTime(updatedAt) },
  {
    id: 'actions',
    header: '操作',
    align: 'right',
    cell: ({ id }) => (
      <AdminButton variant="secondary" size="xs" onClick={() => onEdit(id)}>
        编辑
      </AdminButton>
    ),
  },
];
