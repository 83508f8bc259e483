import type { ReactNode } from 'react';

/** A muted line in a panel of rows: a hint, or why there are no rows. */
export const SectionNote = ({ children }: { children: ReactNode }) => (
  <p className="text-2sm text-muted px-4 py-3.5">{children}</p>
);
