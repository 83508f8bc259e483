import type { ReactNode } from 'react';
import { ErrorCard } from './ErrorCard.tsx';
import { Skeleton } from './Skeleton.tsx';

interface QueryStateProps<T> {
  /** A query's result, or several of them joined. */
  query: { data: T | undefined; isError: boolean; refetch: () => unknown };
  /** In the shape of what comes. */
  loading?: ReactNode;
  error?: ReactNode;
  errorTitle?: ReactNode;
  isEmpty?: (data: T) => boolean;
  empty?: ReactNode;
  children: (data: T) => ReactNode;
}

/** Shows what a query gives, or that it is loading, empty or failed. What is there stays when a later load fails. */
export function QueryState<T>({ query, isEmpty, ...views }: QueryStateProps<T>): ReactNode {
  const { data } = query;
  if (data !== undefined) return isEmpty?.(data) ? views.empty : views.children(data);
  if (query.isError) return views.error ?? <ErrorCard title={views.errorTitle} onRetry={() => void query.refetch()} />;
  return views.loading ?? <Skeleton count={3} />;
}
