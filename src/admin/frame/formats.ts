import { timeSince } from '#core/status/serviceClock.ts';

/** How the console writes numbers and times. Sizes are `formatFileSize` of the shell. */

type Time = string | number | null | undefined;
type Amount = number | null | undefined;

// Making a formatter costs far more than using one, and tables use them in every row.
const counts = new Intl.NumberFormat();
const DATE = { year: 'numeric', month: 'numeric', day: 'numeric' } as const;
const CLOCK = { hour: 'numeric', minute: 'numeric', second: 'numeric' } as const;
const localDateTimes = new Intl.DateTimeFormat(undefined, { ...DATE, ...CLOCK });
const localDates = new Intl.DateTimeFormat(undefined, DATE);
const shortDateTimes = new Intl.DateTimeFormat(undefined, {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});
const chineseDateTimes = new Intl.DateTimeFormat('zh-CN', { ...DATE, ...CLOCK, hourCycle: 'h23' });
const clockTimes = new Intl.DateTimeFormat('zh-CN', { ...CLOCK, hourCycle: 'h23' });

const isAmount = (value: Amount): value is number => Number.isFinite(value);

function readTime(time: Time): Date | undefined {
  const date = new Date(time || NaN);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

const timeFormat =
  (formatter: Intl.DateTimeFormat, defaultMissing: string) =>
  (time: Time, missing = defaultMissing): string => {
    const date = readTime(time);
    return date ? formatter.format(date) : missing;
  };

/** Date and time in the browser's way. */
export const formatAdminDateTime = timeFormat(localDateTimes, '-');

/** The date in the browser's way. */
export const formatAdminDate = timeFormat(localDates, '-');

/** Month, day, hour and minute in the browser's way. */
export const formatShortDateTime = timeFormat(shortDateTimes, '-');

/** 2026/3/7 09:05:00 */
export const formatChineseDateTime = timeFormat(chineseDateTimes, '—');

/** 09:05:00 */
export const formatTimeOfDay = timeFormat(clockTimes, '—');

/** 刚刚 · 5 分钟前 · 3 小时前 · 29 天前 · 11 个月前 · 1 年前 */
export function formatAdminRelativeTime(time: Time): string {
  if (!readTime(time)) return '-';
  const { minutes, hours, days } = timeSince(time);
  const months = Math.floor(days / 30);
  if (minutes < 1) return '刚刚';
  if (hours < 1) return `${minutes} 分钟前`;
  if (days < 1) return `${hours} 小时前`;
  if (months < 1) return `${days} 天前`;
  return months < 12 ? `${months} 个月前` : `${Math.floor(months / 12)} 年前`;
}

/** 1,284,190 */
export const formatCount = (count: Amount, missing = '—'): string => (isAmount(count) ? counts.format(count) : missing);

/** 0.256 as 25.6% */
export const formatPercent = (share: Amount, decimals = 1, missing = '—'): string =>
  isAmount(share) ? `${(share * 100).toFixed(decimals)}%` : missing;

/** 840ms · 1.5s */
export function formatLatency(ms: Amount, decimals = 1, missing = '—'): string {
  if (!isAmount(ms)) return missing;
  return Math.round(ms) < 1000 ? `${Math.round(ms)}ms` : `${(ms / 1000).toFixed(decimals)}s`;
}

/** The first characters, and "..." when there were more. An emoji is never cut in two. */
export function truncateText(text: string, length: number): string {
  const characters = Array.from(text);
  return characters.length > length ? `${characters.slice(0, length).join('')}...` : text;
}
