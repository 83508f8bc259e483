import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface NativeSelectProps extends ComponentProps<'select'> {
  /** Undefined until it is known: then nothing can be chosen yet. */
  value: string | undefined;
  fieldClassName?: string;
}

/** A field that opens the device's own list. `className` places it; `fieldClassName` gives its size. */
export function NativeSelect({ value, disabled, children, className, fieldClassName, ...props }: NativeSelectProps) {
  const isUnknown = value === undefined;
  return (
    <span className={mergeClassNames('relative flex items-center', className)}>
      <select
        {...props}
        value={value ?? ''}
        disabled={disabled || isUnknown}
        className={mergeClassNames('ui-control w-full appearance-none pr-6 pl-3 disabled:opacity-50', fieldClassName)}
      >
        {isUnknown && <option value="" />}
        {children}
      </select>
      <ChevronDown aria-hidden="true" size={16} className="text-faint pointer-events-none absolute right-2" />
    </span>
  );
}
