import { formatTimeOfDay } from '#admin/frame/formats.ts';
import { serviceNow } from '#core/status/serviceClock.ts';

const otherDays = new Intl.DateTimeFormat('zh-CN', {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** 09:05:00 today · 03/07 09:05 */
export function formatListTime(time: string): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '—';
  return date.toDateString() === new Date(serviceNow()).toDateString() ? formatTimeOfDay(time) : otherDays.format(date);
}
