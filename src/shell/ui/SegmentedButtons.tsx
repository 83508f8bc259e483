import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface Choice<T> {
  value: T;
  label: ReactNode;
  /** For a screen reader, where the label alone says too little. */
  name?: string;
  testId?: string;
  disabled?: boolean;
}

interface SegmentedButtonsProps<T> {
  /** What is being chosen. */
  label: string;
  choices: readonly Choice<T>[];
  /** Undefined until it is known: then nothing can be chosen yet. */
  value: T | undefined;
  onChange: (value: T) => void;
  disabled?: boolean;
  testId?: string;
  className?: string;
}

/** A few choices side by side, one of them taken. Fills a box that is given a width. */
export function SegmentedButtons<T extends string>(props: SegmentedButtonsProps<T>) {
  const { label, choices, value, onChange, disabled, testId, className } = props;
  return (
    <span
      role="group"
      aria-label={label}
      data-testid={testId}
      className={mergeClassNames('bg-raised text-2sm flex shrink-0 flex-wrap rounded-lg p-0.5', className)}
    >
      {choices.map((choice) => (
        <button
          key={choice.value}
          type="button"
          aria-pressed={choice.value === value}
          aria-label={choice.name}
          data-testid={choice.testId}
          disabled={disabled || choice.disabled || value === undefined}
          onClick={() => onChange(choice.value)}
          className="text-muted aria-pressed:bg-thumb aria-pressed:text-foreground min-h-8 grow rounded-[10px] px-2.5 whitespace-nowrap transition disabled:opacity-50 aria-pressed:font-medium aria-pressed:shadow-sm"
        >
          {choice.label}
        </button>
      ))}
    </span>
  );
}
