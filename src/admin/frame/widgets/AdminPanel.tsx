import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface AdminPanelProps {
  title: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  /** Leaves out the box: for content that has its own, as a table has. */
  isBare?: boolean;
  testId?: string;
  className?: string;
  children: ReactNode;
}

/** A titled part of a page. */
export const AdminPanel = ({ title, description, actions, isBare, testId, className, children }: AdminPanelProps) => (
  <section
    data-testid={testId}
    className={mergeClassNames('flex min-w-0 flex-col gap-3', !isBare && 'rounded-lg border p-4', className)}
  >
    <div className="flex flex-wrap items-center gap-2">
      <div className="mr-auto min-w-0 wrap-anywhere">
        <h2 className="text-sm">{title}</h2>
        {description && <p className="text-muted text-xs">{description}</p>}
      </div>
      {actions}
    </div>
    {children}
  </section>
);
