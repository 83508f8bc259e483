import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface SkeletonProps extends ComponentProps<'span'> {
  count?: number;
  /** A height class. */
  height?: string;
  width?: string;
}

/** Bars in the shape of what is loading; the last of several is shorter, as a paragraph's last line is. */
export function Skeleton({ count = 1, height = 'h-4', width = '100%', className, style, ...props }: SkeletonProps) {
  return (
    <span aria-hidden="true" className="flex flex-col gap-2">
      {Array.from({ length: count }, (_, index) => (
        <span
          key={index}
          {...props}
          className={mergeClassNames('animate-skeleton bg-raised block rounded-lg', height, className)}
          style={{ width: count > 1 && index === count - 1 ? '60%' : width, ...style }}
        />
      ))}
    </span>
  );
}
