import { mergeClassNames } from '#core/lib/classNames.ts';

/** A line between rows that stand outside of a ListSection. */
export const ListDivider = ({ className }: { className?: string }) => (
  <div className={mergeClassNames('border-line/60 w-full border-t', className)} />
);
