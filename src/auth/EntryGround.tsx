import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

const breath = 'absolute -z-10 size-160 bg-radial to-transparent to-70%';

/** The ground of the pages before the application: a scrolling column over two breaths of colour. */
export const EntryGround = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className="page-ambient h-dvh overflow-x-hidden overflow-y-auto">
    <div
      className={mergeClassNames(
        'relative isolate flex min-h-full flex-col overflow-clip px-5 pt-(--page-safe-top) pb-(--page-safe-bottom)',
        className,
      )}
    >
      <div aria-hidden="true" className={`${breath} from-accent/20 -top-80 -left-88 md:-top-60 md:-left-48`} />
      <div aria-hidden="true" className={`${breath} from-accent/14 -right-88 -bottom-88 md:-right-48 md:-bottom-72`} />
      {children}
    </div>
  </div>
);
