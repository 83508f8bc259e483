import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { AdminBadge, type AdminBadgeVariant } from './AdminBadge.tsx';

interface BadgeListProps {
  labels: readonly string[];
  variant?: AdminBadgeVariant;
  empty?: ReactNode;
  className?: string;
}

export function BadgeList({ labels, variant, empty = null, className }: BadgeListProps) {
  if (!labels.length) return empty;
  return (
    <span className={mergeClassNames('flex flex-wrap gap-1', className)}>
      {labels.map((label, index) => (
        <AdminBadge key={index} variant={variant}>
          {label}
        </AdminBadge>
      ))}
    </span>
  );
}
