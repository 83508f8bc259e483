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
      'bg-surface text-md hover:border-faint min-h-13 rounded-xl border px-2 transition active:scale-97',
      isChosen &&
        'border-accent bg-accent-soft text-accent ring-accent hover:border-accent font-semibold ring-1 ring-inset',
      className,
    )}
  />
);

export const toggled = (chosen: readonly string[], value: string): string[] =>
  chosen.includes(value) ? chosen.filter((each) => each !== value) : [...chosen, value];
