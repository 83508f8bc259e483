import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

export function Input({ className, ...props }: ComponentProps<'input'>) {
  return (
    <input
      {...props}
      className={mergeClassNames(
        'ui-control h-12 w-full min-w-0 rounded-xl px-4 text-base text-ellipsis disabled:opacity-50',
        className,
      )}
    />
  );
}
