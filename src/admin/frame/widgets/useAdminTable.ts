import {
  type ColumnDef,
  columnGroupingFeature,
  columnVisibilityFeature,
  createExpandedRowModel,
  createGroupedRowModel,
  createPaginatedRowModel,
  type RowData,
  rowExpandingFeature,
  rowPaginationFeature,
  tableFeatures,
  useTable,
} from '@tanstack/react-table';
import { type ReactNode, useMemo, useState } from 'react';
import { usePage } from '../data/usePager.ts';

export interface AdminColumn<Row> {
  id: string;
  header: ReactNode;
  /** Called, not mounted: a cell that needs hooks returns a component. */
  cell: (row: Row) => ReactNode;
  /** In pixels. Without it, and at 150, the browser sizes the column. */
  size?: number;
  /** Numbers stand at the right. */
  align?: 'right' | 'center';
  /** Left out on screens narrower than this. */
  showsFrom?: 'sm' | 'md' | 'lg';
  className?: string;
  /** Its name in `AdminColumnMenu`; a column without one always shows. */
  menuLabel?: string;
  startsHidden?: boolean;
  /** What rows are grouped by when `groupBy` names this column. */
  groupValue?: (row: Row) => string;
}

interface AdminTableOptions<Row> {
  /** Undefined while it loads. */
  data: readonly Row[] | undefined;
  /** Define them outside the component, or in `useMemo`: a row renders again when they or its record change. */
  columns: readonly AdminColumn<Row>[];
  /** Without it a row is known by its `id`, else by its place. */
  getRowId?: (row: Row) => string;
  /** The id of a column with a `groupValue`. */
  groupBy?: string | null;
  /** Only for a table that pages itself. It goes back to page 1 when `filters` changes, not when the data does. */
  pageSize?: number;
  filters?: unknown;
}

const features = tableFeatures({
  columnVisibilityFeature,
  columnGroupingFeature,
  rowExpandingFeature,
  rowPaginationFeature,
  groupedRowModel: createGroupedRowModel(),
  expandedRowModel: createExpandedRowModel(),
  paginatedRowModel: createPaginatedRowModel(),
});

const NO_ROWS: readonly never[] = [];

const ownId = (row: object) => ('id' in row && typeof row.id === 'string' ? row.id : undefined);

/** The model that `AdminDataTable`, its pager and its column menu show. */
export function useAdminTable<Row extends RowData>(options: AdminTableOptions<Row>) {
  const { data = NO_ROWS, columns, getRowId = ownId, groupBy, pageSize, filters } = options;
  const definitions = useMemo(
    () =>
      columns.map(({ id, groupValue }): ColumnDef<typeof features, Row> => ({
        id,
        accessorFn: groupValue ?? (() => ''),
      })),
    [columns],
  );
  const groupId = columns.find(({ id, groupValue }) => id === groupBy && groupValue)?.id;
  const grouping = useMemo(() => (groupId ? [groupId] : []), [groupId]);
  // The folded groups are kept, not the open ones: a group that comes with new data starts open.
  const [foldedIds, setFoldedIds] = useState<readonly string[]>([]);
  const { page, setPage } = usePage(filters);
  const lastPage = pageSize ? Math.max(1, Math.ceil(data.length / pageSize)) : 1;
  const pageIndex = Math.min(page, lastPage) - 1;
  const pagination = useMemo(() => ({ pageIndex, pageSize: pageSize ?? Infinity }), [pageIndex, pageSize]);

  const model = useTable({
    features,
    data,
    columns: definitions,
    getRowId: (row, index) => getRowId(row) ?? String(index),
    state: { grouping, pagination },
    initialState: {
      expanded: true,
      columnVisibility: Object.fromEntries(columns.map(({ id, startsHidden }) => [id, !startsHidden])),
    },
    manualPagination: !pageSize,
    autoResetAll: false,
  });

  const { columnVisibility } = model.state;
  const visibleColumns = useMemo(
    () => columns.filter(({ id }) => columnVisibility[id] !== false),
    [columns, columnVisibility],
  );
  return {
    columns,
    visibleColumns,
    toggleColumn: (id: string) => model.getColumn(id)?.toggleVisibility(),
    rows: model.getRowModel().rows.filter(({ parentId }) => !parentId || !foldedIds.includes(parentId)),
    isFolded: (id: string) => foldedIds.includes(id),
    toggleGroup: (id: string) =>
      setFoldedIds((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id])),
    pager: { page: pageIndex + 1, pageCount: lastPage, totalCount: data.length, onPageChange: setPage },
  };
}

export type AdminTable<Row extends RowData> = ReturnType<typeof useAdminTable<Row>>;
