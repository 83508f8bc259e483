import type { AdminPagedList, AdminPagination } from '#core/api/admin/lists.ts';
import { fieldsOf, number, type Reader, readList } from '#core/lib/read.ts';
import { hasNoEmptyId } from '#core/lib/shape.ts';

export function readPagination(value: unknown): AdminPagination {
  const { page, total, totalPages } = fieldsOf(value);
  return { page: number(page, 1), total: number(total, 0), totalPages: number(totalPages, 0) };
}

/** The `read` of a query for one page of a list. */
export const readPagedList =
  <Row>(readRow: Reader<Row>) =>
  (answer: unknown): AdminPagedList<Row> => {
    const { data, pagination } = fieldsOf(answer);
    return { data: readList(data, readRow).filter(hasNoEmptyId), pagination: readPagination(pagination) };
  };
