import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface ListSectionProps {
  title?: ReactNode;
  /** The panel inside has it too, followed by "-card". */
  testId?: string;
  className?: string;
  contentClassName?: string;
  children: ReactNode;
}

/** A small heading over one panel of rows; the panel draws the lines between them. */
export const ListSection = ({ title, testId, className, contentClassName, children }: ListSectionProps) => (
  <section data-testid={testId} className={className}>
    {title && <h2 className="text-muted mb-2 px-1 text-xs font-medium tracking-wider uppercase">{title}</h2>}
    <div
      data-testid={testId && `${testId}-card`}
      className={mergeClassNames('bg-surface divide-y overflow-hidden rounded-2xl border', contentClassName)}
    >
      {children}
    </div>
  </section>
);
