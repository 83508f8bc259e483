import { LoaderCircle, type LucideProps } from 'lucide-react';
import { mergeClassNames } from '#core/lib/classNames.ts';

/** For inside a button, or for less than a second; anything longer shows a skeleton. */
export const Spinner = ({ size = 16, className, ...props }: LucideProps) => (
  <LoaderCircle size={size} {...props} className={mergeClassNames('animate-spin', className)} />
);

/** In the middle of a page that waits; it shows itself only when the wait is felt. */
export const PageSpinner = (props: LucideProps) => (
  <Spinner size={24} {...props} className="text-muted m-auto transition-opacity delay-200 starting:opacity-0" />
);
