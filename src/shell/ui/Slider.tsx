import { Slider as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface SliderProps extends Omit<
  ComponentProps<typeof Primitive.Root>,
  'value' | 'defaultValue' | 'onValueChange' | 'onValueCommit'
> {
  label: string;
  value: number;
  /** What a screen reader says in place of the bare number, "70%" for instance. */
  valueText?: string;
  onValueChange: (value: number) => void;
  /** Called once, when the thumb is let go. */
  onValueCommit?: (value: number) => void;
}

/** A number between `min` and `max`. */
export function Slider({ label, value, valueText, onValueChange, onValueCommit, className, ...props }: SliderProps) {
  return (
    <Primitive.Root
      {...props}
      value={[value]}
      onValueChange={([next = value]) => onValueChange(next)}
      onValueCommit={([next = value]) => onValueCommit?.(next)}
      className={mergeClassNames(
        'relative flex h-8 w-full cursor-pointer touch-none items-center select-none data-disabled:cursor-not-allowed data-disabled:opacity-50',
        className,
      )}
    >
      <Primitive.Track className="bg-line relative h-1 grow rounded-full">
        <Primitive.Range className="bg-accent absolute h-full rounded-full" />
      </Primitive.Track>
      <Primitive.Thumb
        aria-label={label}
        aria-valuetext={valueText}
        className="border-accent block size-4.5 rounded-full border-2 bg-white shadow-sm"
      />
    </Primitive.Root>
  );
}
