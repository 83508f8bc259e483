import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { formatAdminDateTime, formatAdminRelativeTime } from '../formats.ts';

/** A fact, and a second one muted beneath it. */
export const TwoLines = ({ first, second }: { first: ReactNode; second: ReactNode }) => (
  <>
    <div className="truncate">{first}</div>
    <div className="text-2xs text-muted truncate tabular-nums">{second}</div>
  </>
);

/** How long ago, and when. */
export const TimeCell = ({ time }: { time: string | null | undefined }) => (
  <TwoLines first={formatAdminRelativeTime(time)} second={formatAdminDateTime(time)} />
);

/** A state as a dot and a word. */
export const StatusDot = ({ isOn, children }: { isOn: boolean; children: ReactNode }) => (
  <span className={mergeClassNames('inline-flex items-center gap-1.5', !isOn && 'text-muted')}>
    <span className={mergeClassNames('size-2 shrink-0 rounded-full', isOn ? 'bg-online' : 'bg-offline')} />
    {children}
  </span>
);
