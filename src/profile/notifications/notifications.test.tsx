import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { sleep } from '#core/lib/async.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { formatNotificationTime, notificationTargetPath } from './notificationView.ts';
import { useAutoMarkAll } from './useAutoMarkAll.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each([
  [-5, '刚刚'],
  [59, '刚刚'],
  [60, '1 分钟前'],
  [86_399, '23 小时前'],
  [29 * 86_400, '29 天前'],
  [30 * 86_400, '2024/3/7'],
])('%i seconds later a notice reads %s', (seconds, label) => {
  const createdAt = new Date(2024, 2, 7, 12);
  vi.setSystemTime(createdAt.getTime() + seconds * 1000);
  expect(formatNotificationTime(createdAt.toISOString())).toBe(label);
});

test.each([
  ['friend_request', { kind: 'friends' }, '/profile/friend-requests'],
  ['system', { kind: 'friends' }, '/profile/friends'],
  ['system', { kind: 'character', characterId: 'a/b' }, '/character/a%2Fb'],
  ['mention', { kind: 'conversation', conversationId: 'c' }, '/messages/c'],
  ['mention', { kind: 'conversation', conversationType: 'group' }, null],
] as const)('a notice of %s with the target %j leads to %s', (category, target, path) => {
  expect(notificationTargetPath({ category, target })).toBe(path);
});

test.each([
  ['a failed request is repeated after the next load', 500, 2],
  ['notices that stay unread after a success are not marked again', 200, 1],
])('group notices: %s', async (_what, status, requests) => {
  const backend = stubBackend(() => status);
  const container = await render(
    <QueryClientProvider client={new QueryClient()}>
      <UnreadList />
    </QueryClientProvider>,
  );
  await act(() => sleep(100));
  expect(backend.count('POST /notifications/read-all')).toBe(1);
  act(() => container.querySelector('button')?.click());
  await act(() => sleep(100));
  expect(backend.count('POST /notifications/read-all')).toBe(requests);
});

function UnreadList() {
  const [loadedAt, setLoadedAt] = useState(1);
  useAutoMarkAll([{ id: 'n1', title: '', body: '', createdAt: '', category: 'group_notice', isRead: false }], loadedAt);
  return <button onClick={() => setLoadedAt(loadedAt + 1)}>Load again</button>;
}
