import type { ReactNode } from 'react';

/** The ground of the pages before the application: two slow breaths of colour behind what stands in the middle. */
export const EntryFrame = ({ top, children }: { top?: ReactNode; children: ReactNode }) => (
  <div className="page-ambient h-dvh overflow-x-hidden overflow-y-auto">
    <div className="relative flex min-h-full flex-col overflow-hidden px-5 pt-(--page-safe-top) pb-(--page-safe-bottom)">
      <div
        aria-hidden="true"
        className="from-accent/20 absolute -top-80 -left-88 size-160 bg-radial to-transparent to-70% md:-top-60 md:-left-48"
      />
      <div
        aria-hidden="true"
        className="from-accent/14 absolute -right-88 -bottom-88 size-160 bg-radial to-transparent to-70% md:-right-48 md:-bottom-72"
      />
      {top && <div className="relative">{top}</div>}
      <main className="relative m-auto w-full max-w-100 py-6">{children}</main>
    </div>
  </div>
);
