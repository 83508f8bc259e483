import { RefreshCw } from 'lucide-react';
import { AdminButton, type AdminButtonProps } from './AdminButton.tsx';

export const RefreshButton = ({
  isFetching,
  children = '刷新',
  ...props
}: AdminButtonProps & { isFetching: boolean }) => (
  <AdminButton variant="secondary" {...props}>
    <RefreshCw className={isFetching ? 'animate-spin' : undefined} />
    {children}
  </AdminButton>
);

/** The props of a `RefreshButton` that fetches these queries again. */
export const refreshing = (...queries: { refetch: () => unknown; isFetching: boolean }[]) => ({
  isFetching: queries.some(({ isFetching }) => isFetching),
  onClick: () => queries.forEach(({ refetch }) => refetch()),
});
