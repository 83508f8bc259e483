import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { formatBadgeCount, type ScopeBadge } from '#core/messages/badges.ts';
import { useNotificationPrefs } from '#core/status/notificationPrefs.ts';

interface BadgeDotProps {
  kind: ScopeBadge['kind'];
  value?: number;
  size?: 'sm' | 'md';
  variant?: 'red' | 'muted';
  className?: string;
  'data-testid'?: string;
}

export function BadgeDot({ kind, value = 0, size = 'sm', variant = 'red', className, ...rest }: BadgeDotProps) {
  const { pulseAnimation } = useNotificationPrefs();
  if (kind === 'none' || (kind === 'count-dot' && value <= 0)) return null;
  const small = size === 'sm';
  if (kind === 'count-dot')
    return (
      <span
        {...rest}
        className={mergeClassNames(
          'ring-page inline-grid shrink-0 place-items-center rounded-full px-1 font-medium ring-2',
          // It keeps its size like the icon or avatar that it sits on.
          small ? 'h-3.5 min-w-3.5 text-[10px]/none' : 'h-4.5 min-w-4.5 text-[11px]/none',
          variant === 'red' ? 'bg-destructive text-on-state' : 'bg-raised text-muted',
          className,
        )}
      >
        {formatBadgeCount(value)}
      </span>
    );
  return (
    <span
      {...rest}
      className={mergeClassNames(
        'bg-destructive ring-page inline-block shrink-0 rounded-full ring-2',
        small ? 'size-2' : 'size-2.5',
        kind === 'attention-dot' && pulseAnimation && 'ring-destructive/30 animate-pulse',
        className,
      )}
    />
  );
}

interface BadgeWrapperProps extends BadgeDotProps {
  children: ReactNode;
  /** @reserved */
  wrapperClassName?: string;
}

/** Renders the badge over the upper right corner of what it wraps. */
export const BadgeWrapper = ({ children, wrapperClassName, ...badge }: BadgeWrapperProps) => (
  <span className={mergeClassNames('relative inline-flex', wrapperClassName)}>
    {children}
    <BadgeDot {...badge} className="pointer-events-none absolute -top-1 -right-1" />
  </span>
);
