import type { ListFilters } from '#admin/frame/data/useListFilters.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminToolbar, AdminToolbarActions, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { WorldbookEntry } from '#core/api/admin/worldbooks.ts';
import { ENTRIES_PER_PAGE, useAdminWorldbookEntries, WORLDBOOK_SCOPE_LABELS } from './worldbookQueries.ts';

const PREVIEW_LENGTH = 60;

const WORLDBOOK_ENTRY_TYPE_LABELS = labelTable({ lore: '知识', example: '示例', inspiration: '灵感' });

const columns: AdminColumn<WorldbookEntry>[] = [
  {
    id: 'content',
    header: '内容',
    className: 'min-w-64 whitespace-normal wrap-anywhere',
    cell: ({ content }) => (
      <span title={content}>{content.length > PREVIEW_LENGTH ? `${content.slice(0, PREVIEW_LENGTH)}…` : content}</span>
    ),
  },
  { id: 'keys', header: '关键词', cell: ({ keys }) => keys.join(', ') || '—' },
  { id: 'type', header: '类型', cell: ({ entryType }) => WORLDBOOK_ENTRY_TYPE_LABELS.label(entryType) },
  { id: 'matchMode', header: '匹配', className: 'font-mono', cell: ({ matchMode }) => matchMode },
  {
    id: 'collection',
    header: '所属世界书',
    cell({ collectionName, collectionScope }) {
      const scope = WORLDBOOK_SCOPE_LABELS.options.find(({ value }) => value === collectionScope);
      return collectionName ? `${collectionName} (${scope?.label ?? ''})` : '—';
    },
  },
  {
    id: 'enabled',
    header: '状态',
    cell: ({ enabled }) => (
      <AdminBadge variant={enabled ? 'success' : 'default'}>{enabled ? '启用' : '禁用'}</AdminBadge>
    ),
  },
];

export function WorldbookEntries({ list }: { list: ListFilters<{ search: string; entryType: string }> }) {
  const { filters, setFilters, page, setPage } = list;
  const entries = useAdminWorldbookEntries(page, filters.search, filters.entryType);
  const table = useAdminTable({ data: entries.data?.entries, columns });
  return (
    <section data-testid="worldbook-entries-section" className="flex flex-col gap-4">
      <AdminToolbar>
        <AdminToolbarSearch
          testId="worldbook-entries-search"
          placeholder="搜索关键词/内容..."
          value={filters.search}
          onChange={(search) => setFilters({ search })}
        />
        <AdminToolbarActions>
          <AdminSelect
            testId="worldbook-entries-filter-type"
            aria-label="世界书条目类型筛选"
            options={WORLDBOOK_ENTRY_TYPE_LABELS.optionsWithAll('全部类型')}
            value={filters.entryType}
            onValueChange={(entryType) => setFilters({ entryType })}
          />
        </AdminToolbarActions>
      </AdminToolbar>
      <AdminQueryState query={entries}>
        {({ total }) => (
          <>
            <AdminDataTable table={table} emptyText="暂无条目" />
            {total > ENTRIES_PER_PAGE && (
              <AdminDataTablePagination
                page={page}
                pageCount={Math.ceil(total / ENTRIES_PER_PAGE)}
                totalCount={total}
                onPageChange={setPage}
              />
            )}
          </>
        )}
      </AdminQueryState>
    </section>
  );
}
