import type { ComponentProps, ReactNode } from 'react';
import { AdminSection } from '../widgets/AdminSection.tsx';

/** Its content scrolls past 400 px. */
export const TraceSection = ({ children, ...section }: ComponentProps<typeof AdminSection>) => (
  <AdminSection {...section} contentClassName="p-0">
    <div tabIndex={0} className="max-h-100 overflow-y-auto px-3 pt-1 pb-3 -outline-offset-2">
      {children}
    </div>
  </AdminSection>
);

export const TraceEmptyText = ({ children }: { children: ReactNode }) => (
  <p className="text-muted py-10 text-center">{children}</p>
);
