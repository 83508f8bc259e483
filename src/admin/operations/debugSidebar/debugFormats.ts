import { formatAdminRelativeTime, formatLatency, formatTimeOfDay } from '#admin/frame/formats.ts';
import { serviceNow } from '#core/status/serviceClock.ts';
import { formatTokenCount } from '../traces/tokenCount.ts';

const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;

const ageOf = (time: string) => serviceNow() - Date.parse(time);
const twoDigits = (value: number) => String(value).padStart(2, '0');

/** 刚刚 · 9 分钟前 · 09:05:00 */
export const formatDebugClockTime = (time: string): string =>
  ageOf(time) < 10 * MINUTE_MS ? formatAdminRelativeTime(time) : formatTimeOfDay(time);

/** 刚刚 · 3 小时前 · 29 天前 · 2026-03-07 */
export function formatDebugRelativeTime(time: string | null): string {
  if (time && ageOf(time) >= 30 * DAY_MS) {
    const date = new Date(time);
    return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
  }
  return formatAdminRelativeTime(time);
}

export const formatDebugLatency = (ms: number | null): string => formatLatency(ms, 2, '-');

export const formatDebugTokenCount = (count: number | null): string => formatTokenCount(count, '-');
