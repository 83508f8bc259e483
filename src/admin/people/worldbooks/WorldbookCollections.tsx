import { Trash, Upload } from 'lucide-react';
import { useMemo } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { WorldbookCollection } from '#core/api/admin/worldbooks.ts';
import {
  useAdminWorldbookCollections,
  useDeleteAdminWorldbookCollection,
  useSetAdminWorldbookCollectionEnabled,
  WORLDBOOK_SCOPE_LABELS,
} from './worldbookQueries.ts';

const factColumns: AdminColumn<WorldbookCollection>[] = [
  { id: 'name', header: '名称', className: 'font-medium', cell: ({ name }) => name },
  { id: 'scope', header: '作用域', cell: ({ scope }) => WORLDBOOK_SCOPE_LABELS.label(scope) },
  { id: 'target', header: '分组/角色', cell: (book) => book.targetGroupKey ?? book.targetCharacterId ?? '—' },
  { id: 'priority', header: '优先级', align: 'right', cell: ({ priority }) => priority },
  { id: 'tokenBudget', header: 'Token 预算', align: 'right', cell: ({ tokenBudget }) => tokenBudget },
];

interface WorldbookCollectionsProps {
  onImport: (collectionId: string) => void;
  onNotice: (message: string) => void;
}

export function WorldbookCollections({ onImport, onNotice }: WorldbookCollectionsProps) {
  const collections = useAdminWorldbookCollections();
  const { mutate: setEnabled } = useSetAdminWorldbookCollectionEnabled();
  const { mutate: remove } = useDeleteAdminWorldbookCollection();
  const columns = useMemo(
    (): AdminColumn<WorldbookCollection>[] => [
      ...factColumns,
      {
        id: 'enabled',
        header: '状态',
        cell: ({ id, enabled }) => (
          <AdminButton
            variant={enabled ? 'success' : 'secondary'}
            size="xs"
            onClick={() => setEnabled({ id, enabled: !enabled })}
          >
            {enabled ? '启用' : '禁用'}
          </AdminButton>
        ),
      },
      {
        id: 'actions',
        header: '操作',
        cell: ({ id }) => (
          <div className="flex gap-1">
            <AdminButton variant="ghost" size="xs" onClick={() => onImport(id)}>
              <Upload />
              导入
            </AdminButton>
            <AdminIconButton
              label="删除世界书"
              icon={Trash}
              isDestructive
              onClick={() => remove(id, { onSuccess: () => onNotice('世界书已删除') })}
            />
          </div>
        ),
      },
    ],
    [onImport, onNotice, remove, setEnabled],
  );
  const table = useAdminTable({ data: collections.data, columns });
  return (
    <AdminQueryState query={collections}>
      {() => <AdminDataTable testId="worldbook-collections-table" table={table} emptyText="暂无世界书" />}
    </AdminQueryState>
  );
}
