/** The envelopes in which the console's lists arrive. */

export interface AdminPagination {
  /** Counted from 1. */
  page: number;
  total: number;
  /** 0 when there is nothing. */
  totalPages: number;
}

export interface AdminPagedList<Row> {
  data: Row[];
  pagination: AdminPagination;
}

export interface AdminCursorPagination {
  next_cursor: string | null;
  has_more: boolean;
}

export interface AdminCursorPage<Row> {
  data: Row[];
  pagination: AdminCursorPagination;
}
