import { QueryClientProvider } from '@tanstack/react-query';
import { act, useEffect, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { createMessagePage, MESSAGE_CACHE_LIMIT, normalizeChatMessage } from './model.ts';
import { getCachedMessages, updateCachedMessages, useLoadOlderMessages } from './queries.ts';

const id = 'c1';

beforeEach(() => {
  vi.useFakeTimers();
  const messages = Array.from({ length: MESSAGE_CACHE_LIMIT + 1 }, (_, i) =>
    normalizeChatMessage({ id: `m${i}`, seq: i + 31, content: '', createdAt: '' }),
  );
  queryClient.clear();
  updateCachedMessages(queryClient, id, () => ({ ...createMessagePage(messages, true), syncedSeq: 600 }));
});
afterEach(() => void vi.useRealTimers());

/** A list that stands at its top: it asks for older messages whenever it may. */
function ListAtTop() {
  const { loadOlder, isLoading, hasMore } = useLoadOlderMessages(id);
  useEffect(() => {
    if (!isLoading && hasMore) loadOlder().catch(() => undefined);
  }, [loadOlder, isLoading, hasMore]);
  return null;
}

function Chat() {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <QueryClientProvider client={queryClient}>
      <button onClick={() => setIsOpen(false)}>Leave</button>
      {isOpen && <ListAtTop />}
    </QueryClientProvider>
  );
}

test('while the service cannot be reached, older messages are asked for less and less often', async () => {
  const { sent } = stubBackend(() => new TypeError('Failed to fetch'));
  await render(<Chat />);
  const after = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms));
    return sent.length;
  };
  expect([await after(1900), await after(200), await after(3700), await after(400)]).toEqual([1, 2, 2, 3]);
});

test('a service that promises more and gives nothing is asked once; what was read stays until the reader leaves', async () => {
  const { sent } = stubBackend(() => ({ messages: [], hasMore: true }));
  const page = await render(<Chat />);
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(sent).toHaveLength(1);
  expect(getCachedMessages(queryClient, id)?.messages).toHaveLength(MESSAGE_CACHE_LIMIT + 1);
  act(() => page.querySelector('button')?.click());
  expect(getCachedMessages(queryClient, id)).toMatchObject({
    messages: { length: MESSAGE_CACHE_LIMIT },
    hasMore: true,
  });
});
