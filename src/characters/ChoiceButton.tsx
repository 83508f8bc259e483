import type { ComponentProps } from 'react';

/** One of a few answers; says `aria-pressed` when it is the chosen one. */
export const ChoiceButton = (props: ComponentProps<'button'>) => (
  <button
    type="button"
    {...props}
    className="bg-surface text-muted hover:border-faint aria-pressed:border-accent aria-pressed:bg-accent-soft aria-pressed:text-accent min-h-12 rounded-xl border text-sm transition-colors aria-pressed:font-medium"
  />
);
