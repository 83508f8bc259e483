import type { UseQueryResult } from '@tanstack/react-query';
import { type Paging, usePager } from '#admin/frame/data/usePager.ts';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminPagedList } from '#core/api/admin/lists.ts';
import { OpenErrorContext } from './errorColumns.tsx';

interface ErrorListProps<Row> {
  query: UseQueryResult<AdminPagedList<Row>>;
  paging: Paging;
  columns: readonly AdminColumn<Row>[];
  onOpen: (id: string) => void;
  loadingText: string;
}

export function ErrorList<Row extends { id: string }>({
  query,
  paging,
  columns,
  onOpen,
  loadingText,
}: ErrorListProps<Row>) {
  const table = useAdminTable({ data: query.data?.data, columns });
  const pager = usePager(paging, query);
  return (
    <>
      <AdminQueryState query={query} loading={<AdminLoadingState message={loadingText} />}>
        {() => (
          <OpenErrorContext value={onOpen}>
            <AdminDataTable table={table} />
            <AdminDataTablePagination {...pager} />
          </OpenErrorContext>
        )}
      </AdminQueryState>
    </>
  );
}
