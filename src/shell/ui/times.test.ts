import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { Dictionary } from '#shell/i18n/useI18n.ts';
import {
  formatConversationListTime,
  formatFeedRelativeTime,
  formatMessageTime,
  formatSearchResultTime,
  formatTranscriptTime,
} from './times.ts';

const t = { chat: { yesterday: '昨天' } } as Dictionary;

/** Local time, like a reader's; the first of January is a Monday. */
const at = (text: string) => new Date(text).getTime();
const now = at('2024-01-01T10:00');

beforeAll(() => void vi.useFakeTimers({ now }));
afterAll(() => void vi.useRealTimers());

describe('time labels', () => {
  it.each([
    ['2024-01-01T09:05', '09:05', '09:05'],
    ['2023-12-31T23:59', '昨天 23:59', '12/31 23:59'],
    ['2024-03-03T08:00', '03-03 08:00', '3/3 08:00'],
    ['2023-12-30T18:30', '2023-12-30 18:30', '12/30 18:30'],
  ])('of a message and of a search result at %s', (time, inChat, inSearch) => {
    expect([formatMessageTime(at(time), t), formatSearchResultTime(at(time))]).toEqual([inChat, inSearch]);
  });

  it.each([
    [-0.1, /10:06/],
    [1, /9:00/],
    [23, /11:00/],
    [25, /^昨天$/],
    [3 * 24, /^周五$/],
    [7 * 24, /^12\/25$/],
  ])('in the conversation list after %i hours', (hours, label) => {
    expect(formatConversationListTime(now - hours * 3_600_000)).toMatch(label);
  });

  it.each([
    [-1, '刚刚'],
    [0.9, '刚刚'],
    [59, '59分钟前'],
    [60, '1小时前'],
    [24 * 60, '1天前'],
    [7 * 24 * 60 - 1, '6天前'],
    [7 * 24 * 60, new Date('2023-12-25T10:00').toLocaleDateString()],
  ])('of a post after %d minutes', (minutes, label) => {
    expect(formatFeedRelativeTime(now - minutes * 60_000)).toBe(label);
  });

  it('in a transcript are the same everywhere', () => {
    expect(formatTranscriptTime('2024-03-07T09:05:59.999+08:00')).toBe('2024-03-07 01:05');
  });

  it('stay empty without a time', () => {
    for (const format of [
      formatConversationListTime,
      formatSearchResultTime,
      formatFeedRelativeTime,
      formatTranscriptTime,
    ])
      expect([null, undefined, '', 'soon'].map(format)).toEqual(['', '', '', '']);
  });
});
