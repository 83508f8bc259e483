import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

const variants = {
  default: 'border-line bg-raised text-muted',
  success: 'border-success/20 bg-success-soft text-success',
  warning: 'border-warning/20 bg-warning-soft text-warning',
  destructive: 'border-destructive/20 bg-destructive-soft text-destructive',
  accent: 'border-accent/20 bg-accent-soft text-accent',
};

export type AdminBadgeVariant = keyof typeof variants;

interface AdminBadgeProps extends ComponentProps<'span'> {
  variant?: AdminBadgeVariant;
}

export const adminBadgeVariants = ({ variant = 'default', className }: AdminBadgeProps = {}) =>
  mergeClassNames(
    'text-2xs inline-flex min-h-5 max-w-full items-center gap-1 overflow-hidden rounded-sm border px-1.5 align-middle font-normal whitespace-nowrap [&>svg]:size-3',
    variants[variant],
    className,
  );

export const AdminBadge = ({ variant, className, ...props }: AdminBadgeProps) => (
  <span {...props} className={adminBadgeVariants({ variant, className })} />
);
