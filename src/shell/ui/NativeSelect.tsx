import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

/** A field that opens the device's own list. `className` places it; `fieldClassName` gives its size. */
export function NativeSelect({
  className,
  fieldClassName,
  ...props
}: ComponentProps<'select'> & { fieldClassName?: string }) {
  return (
    <span className={mergeClassNames('relative flex items-center', className)}>
      <select
        {...props}
        className={mergeClassNames('ui-control w-full appearance-none pr-6 pl-3 disabled:opacity-50', fieldClassName)}
      />
      <ChevronDown aria-hidden="true" size={16} className="text-faint pointer-events-none absolute right-2" />
    </span>
  );
}
