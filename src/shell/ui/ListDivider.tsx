import { mergeClassNames } from '#core/lib/classNames.ts';

/** A line between rows that stand outside of a ListSection. */
export const ListDivider = ({ className }: { className?: string }) => (
  <div className={mergeClassNames('w-full border-t border-line/60', className)} />
);
