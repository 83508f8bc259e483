import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

const sizes = {
  sm: { chip: 'size-4 *:first:size-3', dot: 'size-1.5' },
  md: { chip: 'size-5 *:first:size-3.5', dot: 'size-2' },
};

export interface ConnectionChipProps {
  label: string;
  /** The colour of the dot that tells how the connection is; without it there is no dot. */
  dot?: string | undefined;
  size?: keyof typeof sizes | undefined;
  className?: string | undefined;
  /** The icon. */
  children: ReactNode;
}

/** A small round sign for one of a character's connections. */
export const ConnectionChip = ({ label, dot, size = 'md', className, children }: ConnectionChipProps) => (
  <span
    role="img"
    aria-label={label}
    title={label}
    className={mergeClassNames(
      'bg-raised text-muted relative inline-grid shrink-0 place-items-center rounded-full',
      sizes[size].chip,
      className,
    )}
  >
    {children}
    {dot && (
      <span
        className={mergeClassNames('absolute -top-0.5 -right-0.5 rounded-full ring-1 ring-white', sizes[size].dot, dot)}
      />
    )}
  </span>
);
