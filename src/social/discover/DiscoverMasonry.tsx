import type { ReactNode } from 'react';

/** The classes of the box in which a list of cards stands on its page. */
export const discoverColumn = 'mx-auto box-content max-w-6xl p-3 md:px-6 md:py-4';

/** Cards of different heights in columns: down the first, then on in the next. */
export const DiscoverMasonry = ({ children }: { children: ReactNode }) => (
  <div className="columns-2 gap-2 md:columns-3 xl:columns-4">{children}</div>
);

export const DiscoverCardFrame = ({ testId, children }: { testId: string; children: ReactNode }) => (
  // Safari carries a margin at the end of a column over into the next one, but no padding.
  <div className="break-inside-avoid pb-2">
    <article data-testid={testId} className="bg-surface relative overflow-hidden rounded-2xl border">
      {children}
    </article>
  </div>
);

/** The line under a card's picture; it keeps its height without a text. */
export const DiscoverCardStats = ({ text }: { text: string }) => (
  <span className="text-muted block truncate px-2.5 py-2 text-xs">{text || '\u00a0'}</span>
);
