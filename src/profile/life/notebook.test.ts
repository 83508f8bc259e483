import { afterEach, expect, test, vi } from 'vitest';
import { groupNotebookEntriesByDay } from './notebook.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('entries are grouped by calendar days, also after the clocks have changed', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // The day before had 23 hours.
  vi.setSystemTime(new Date('2024-04-01T09:00'));
  const days = ['04-02', '04-01', '03-31', '03-26', '03-25'];
  const groups = groupNotebookEntriesByDay(days.map((day) => ({ createdAt: `2024-${day}T00:30` })));
  expect(groups.map(({ label, entries }) => [label, entries.length])).toEqual([
    ['更早', 2],
    ['今天', 1],
    ['昨天', 1],
    ['3月25日', 1],
  ]);
});
