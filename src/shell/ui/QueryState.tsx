import type { ReactNode } from 'react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from './Button.tsx';
import { ErrorCard } from './ErrorCard.tsx';
import { Skeleton } from './Skeleton.tsx';

interface QueryStateProps<T> {
  /** A query's result, or several of them joined. */
  query: { data: T | undefined; isError: boolean; isRefetchError?: boolean; refetch: () => unknown };
  /** In the shape of what comes. */
  loading?: ReactNode;
  error?: ReactNode;
  errorTitle?: ReactNode;
  /** Stands above what is held when it could not be renewed. */
  refetchError?: ReactNode;
  isEmpty?: (data: T) => boolean;
  empty?: ReactNode;
  children: (data: T) => ReactNode;
}

/** Shows what a query gives, or that it is loading, empty or failed. What is there stays when a later load fails. */
export function QueryState<T>({ query, isEmpty, ...views }: QueryStateProps<T>): ReactNode {
  const { data } = query;
  if (data !== undefined) {
    return (
      <>
        {query.isRefetchError && (views.refetchError ?? <RefetchError onRetry={() => void query.refetch()} />)}
        {isEmpty?.(data) ? views.empty : views.children(data)}
      </>
    );
  }
  if (query.isError) return views.error ?? <ErrorCard title={views.errorTitle} onRetry={() => void query.refetch()} />;
  return views.loading ?? <Skeleton count={3} />;
}

function RefetchError({ onRetry }: { onRetry: () => void }) {
  const { chat, errors } = useI18n();
  return (
    <p role="status" className="text-muted col-span-full flex items-center justify-center gap-2 py-1 text-xs">
      {errors.refetch}
      <Button variant="ghost" size="sm" onClick={onRetry}>
        {chat.retry}
      </Button>
    </p>
  );
}
