import { now } from './context.ts';

// A day is one of this machine's calendar, written YYYY-MM-DD, so that days compare as texts.

export function dayOf(time: string | number): string {
  const date = new Date(time);
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 10);
}

export const today = (): string => dayOf(now());

export const addDays = (day: string, count: number): string =>
  new Date(Date.parse(day) + count * 86_400_000).toISOString().slice(0, 10);

/** Its first millisecond. */
export const startOfDay = (day: string): number => Date.parse(`${day}T00:00:00`);

/** So many days up to and with the last one, oldest first. */
export const daysUpTo = (last: string, count: number): string[] =>
  Array.from({ length: count }, (_, i) => addDays(last, i + 1 - count));
