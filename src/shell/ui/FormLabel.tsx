import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

export const FormLabel = ({ className, ...props }: ComponentProps<'label'>) => (
  <label
    {...props}
    className={mergeClassNames(
      'text-sm leading-none font-medium peer-disabled:cursor-not-allowed peer-disabled:opacity-70',
      className,
    )}
  />
);
