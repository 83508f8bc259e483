import { serviceNow, timeSince } from '#core/status/serviceClock.ts';
import type { Dictionary } from '#shell/i18n/useI18n.ts';

/** All time labels. What does not parse as a time gives an empty label. */

type Time = string | number | null | undefined;

function read(time: Time): Date | undefined {
  const date = new Date(time ?? NaN);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

const two = (value: number) => String(value).padStart(2, '0');
const clock = (date: Date) => `${two(date.getHours())}:${two(date.getMinutes())}`;
const shortDate = (date: Date) => `${date.getMonth() + 1}/${date.getDate()}`;

const isOnDay = (date: Date, day: Date) => date.toDateString() === day.toDateString();

function dayBefore(date: Date): Date {
  const day = new Date(date);
  day.setDate(day.getDate() - 1);
  return day;
}

/** 09:05 */
export function formatClockTime(time: Time): string {
  const date = read(time);
  return date ? clock(date) : '';
}

/** Over a group of messages: 09:05 · 昨天 23:59 · 03-03 08:00 · 2023-12-31 18:30 */
export function formatMessageTime(time: Time, t: Dictionary): string {
  const date = read(time);
  if (!date) return '';
  const now = new Date(serviceNow());
  if (isOnDay(date, now)) return clock(date);
  if (isOnDay(date, dayBefore(now))) return `${t.chat.yesterday} ${clock(date)}`;
  const day = `${two(date.getMonth() + 1)}-${two(date.getDate())} ${clock(date)}`;
  return date.getFullYear() === now.getFullYear() ? day : `${date.getFullYear()}-${day}`;
}

const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六'];
const deviceClock = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });

/** In the conversation list, by periods of 24 hours: the time in the device's way · 昨天 · 周三 · 3/7 */
export function formatConversationListTime(time: Time): string {
  const date = read(time);
  if (!date) return '';
  const { days } = timeSince(time);
  // A device whose clock is slow gets its messages from the future.
  if (days < 1) return deviceClock.format(date);
  if (days === 1) return '昨天';
  return days < 7 ? (weekdays[date.getDay()] ?? '') : shortDate(date);
}

/** At a search result: 09:05 · 3/7 09:05 */
export function formatSearchResultTime(time: Time): string {
  const date = read(time);
  if (!date) return '';
  return isOnDay(date, new Date(serviceNow())) ? clock(date) : `${shortDate(date)} ${clock(date)}`;
}

/** At a post: 刚刚 · 5分钟前 · 3小时前 · 6天前 · the date in the device's way */
export function formatFeedRelativeTime(time: Time): string {
  const date = read(time);
  if (!date) return '';
  const { minutes, hours, days } = timeSince(time);
  if (minutes < 1) return '刚刚';
  if (hours < 1) return `${minutes}分钟前`;
  if (days < 1) return `${hours}小时前`;
  return days < 7 ? `${days}天前` : date.toLocaleDateString();
}

const deviceDayAndClock = new Intl.DateTimeFormat(undefined, {
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/** At an opened post and its comments, in the device's way: 3月7日 09:05 */
export function formatPostTime(time: Time): string {
  const date = read(time);
  return date ? deviceDayAndClock.format(date) : '';
}

/** The day of a session: 3月7日 */
export function formatMonthDay(time: Time): string {
  const date = read(time);
  return date ? `${date.getMonth() + 1}月${date.getDate()}日` : '';
}

/** At an opened notebook entry: 2024/3/7 09:05 */
export function formatNotebookTimestamp(time: Time): string {
  const date = read(time);
  return date ? `${date.getFullYear()}/${shortDate(date)} ${clock(date)}` : '';
}

/** In an exported transcript, the same on every device: 2024-03-07 09:05 in UTC */
export const formatTranscriptTime = (time: Time): string =>
  read(time)?.toISOString().slice(0, 16).replace('T', ' ') ?? '';
