import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

export interface ChannelBadgeLook {
  size?: 'sm' | 'md';
  className?: string;
}

interface ChannelBadgeProps extends ChannelBadgeLook {
  label: string;
  /** The colour class of the dot at its corner; none without. */
  dot?: string | null;
  children: ReactNode;
}

/** A round chip for a way on which a character can be reached beside this application. */
export const ChannelBadge = ({ label, dot, size = 'md', className, children }: ChannelBadgeProps) => (
  <span
    role="img"
    aria-label={label}
    title={label}
    className={mergeClassNames(
      'relative inline-grid shrink-0 place-items-center rounded-full bg-raised text-muted',
      size === 'sm' ? 'size-4 *:[svg]:size-3' : 'size-5 *:[svg]:size-3.5',
      className,
    )}
  >
    {children}
    {dot && (
      <span
        className={mergeClassNames(
          'absolute -top-0.5 -right-0.5 rounded-full ring-1 ring-white',
          size === 'sm' ? 'size-1.5' : 'size-2',
          dot,
        )}
      />
    )}
  </span>
);
