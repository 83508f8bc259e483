import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface ChoiceButtonProps extends ComponentProps<'button'> {
  isChosen: boolean;
}

export const ChoiceButton = ({ isChosen, className, ...props }: ChoiceButtonProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    {...props}
    className={mergeClassNames(
      'min-h-13 rounded-xl border bg-surface px-2 text-md transition hover:border-faint active:scale-97',
      isChosen &&
        'border-accent bg-accent-soft font-semibold text-accent ring-1 ring-accent ring-inset hover:border-accent',
      className,
    )}
  />
);

export const toggled = (chosen: readonly string[], value: string): string[] =>
  chosen.includes(value) ? chosen.filter((each) => each !== value) : [...chosen, value];
