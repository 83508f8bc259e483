import { RefreshCw } from 'lucide-react';
import { AdminButton, type AdminButtonProps } from './AdminButton.tsx';

export const RefreshButton = ({
  isFetching,
  children = '刷新',
  ...props
}: AdminButtonProps & { isFetching: boolean }) => (
  <AdminButton variant="ghost" {...props}>
    <RefreshCw className={isFetching ? 'animate-spin' : undefined} />
    {children}
  </AdminButton>
);
