import * as v from 'valibot';
import { now, timeText } from './context.ts';

const HOUR = 3_600_000;
const windowHours = { '1h': 1, '24h': 24, '7d': 7 * 24, '30d': 30 * 24 };

export type TimeWindow = keyof typeof windowHours | 'all';

export const windowParam = (fallback: TimeWindow) =>
  v.optional(v.picklist(['1h', '24h', '7d', '30d', 'all']), fallback);

/** The earliest time within a window, to compare with the times of records. */
export const startOfWindow = (window: TimeWindow): string =>
  window === 'all' ? '' : timeText(now() - windowHours[window] * HOUR);

export const daysAgo = (days: number): string => timeText(now() - days * 24 * HOUR);
