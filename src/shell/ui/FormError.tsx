import { CircleAlert } from 'lucide-react';
import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

/** Says what went wrong with a form as a whole. What concerns one field stands right under it. */
export const FormError = ({ className, children, ...props }: ComponentProps<'p'>) => (
  <p
    role="alert"
    {...props}
    className={mergeClassNames(
      'bg-destructive-soft text-2sm text-destructive flex items-center gap-2 rounded-lg px-3 py-2.5',
      className,
    )}
  >
    <CircleAlert aria-hidden="true" className="size-4 shrink-0" />
    {children}
  </p>
);
