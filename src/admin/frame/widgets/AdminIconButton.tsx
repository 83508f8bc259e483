import type { LucideIcon } from 'lucide-react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { AdminButton, type AdminButtonProps } from './AdminButton.tsx';

interface AdminIconButtonProps extends Omit<AdminButtonProps, 'children' | 'asChild'> {
  icon: LucideIcon;
  /** Its name and its tooltip. */
  label: string;
  isDestructive?: boolean;
}

/** One of the small actions of a row. */
export const AdminIconButton = ({ icon: Icon, label, isDestructive, className, ...props }: AdminIconButtonProps) => (
  <AdminButton
    variant="ghost"
    size="xs"
    aria-label={label}
    title={label}
    {...props}
    className={mergeClassNames('w-7 px-0', isDestructive && 'hover:text-destructive', className)}
  >
    <Icon />
  </AdminButton>
);
