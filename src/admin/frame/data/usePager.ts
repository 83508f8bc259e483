import { useEffect, useEffectEvent, useState } from 'react';
import type { AdminPagination } from '#core/api/admin/lists.ts';
import { clamp } from '#core/lib/clamp.ts';

export interface Paging {
  /** Counted from 1. */
  page: number;
  setPage: (page: number, options?: { replace: boolean }) => void;
}

/** A page number that goes back to 1 when the filters change, in the same render: no request asks for the old page. */
export function usePage(filters: unknown): Paging {
  const key = JSON.stringify(filters);
  const [state, setState] = useState({ key, page: 1 });
  if (state.key !== key) setState({ key, page: 1 });
  return { page: state.key === key ? state.page : 1, setPage: (page) => setState({ key, page }) };
}

interface PagedQuery {
  data?: { pagination: AdminPagination };
  isPlaceholderData?: boolean;
}

/** The props of `AdminDataTablePagination` for a list that the service pages. A page past the end becomes the last. */
export function usePager({ page, setPage }: Paging, { data, isPlaceholderData }: PagedQuery) {
  const totalPages = data?.pagination.totalPages ?? 0;
  const isPastEnd = !isPlaceholderData && totalPages > 0 && page > totalPages;
  const showLastPage = useEffectEvent(() => setPage(totalPages, { replace: true }));
  useEffect(() => {
    if (isPastEnd) showLastPage();
  }, [isPastEnd, page]);

  const pageCount = totalPages || 1;
  return {
    page: data?.pagination.page ?? page,
    pageCount,
    totalCount: data?.pagination.total ?? 0,
    onPageChange: (wanted: number) => setPage(clamp(wanted, 1, pageCount)),
  };
}
