import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Skeleton } from './Skeleton.tsx';

interface SwitchProps extends ComponentProps<'button'> {
  /** Undefined until it is known: then there is nothing to switch yet. */
  checked: boolean | undefined;
  onCheckedChange?: (checked: boolean) => void;
}

/** A switch. One that stands in a row takes its name from the row: aria-label or aria-labelledby. */
export function Switch({ checked, onCheckedChange, onClick, className, ...props }: SwitchProps) {
  if (checked === undefined) return <Skeleton height="h-6" width="2.75rem" className="rounded-full" />;
  return (
    <button
      type="button"
      role="switch"
      {...props}
      aria-checked={checked}
      onClick={(event) => {
        onClick?.(event);
        onCheckedChange?.(!checked);
      }}
      className={mergeClassNames(
        'bg-faint aria-checked:bg-accent relative h-6 w-11 shrink-0 rounded-full transition-colors disabled:opacity-50',
        className,
      )}
    >
      <span
        className={mergeClassNames(
          'absolute top-0.5 left-0.5 size-5 rounded-full bg-white transition-transform',
          checked && 'translate-x-5',
        )}
      />
    </button>
  );
}
