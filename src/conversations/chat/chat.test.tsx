import { QueryClientProvider } from '@tanstack/react-query';
import { act, type ReactNode, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { conversationsQueryOptions } from '#core/messages/conversationsQuery.ts';
import { saveConversationMessages } from '#core/messages/localStore.ts';
import { normalizeChatMessage, normalizeMessagePage } from '#core/messages/model.ts';
import { getCachedMessages, updateCachedMessages } from '#core/messages/queries.ts';
import type { Conversation, ServerMessage } from '#core/messages/types.ts';
import { queryClient } from '#core/query/client.ts';
import { chatQueryKeys } from '#core/query/keys.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { useConversationHistory } from './useConversationHistory.ts';
import { REPLY_CUE_TIMEOUT_MS, useReplyWatch } from './useReplyWatch.ts';
import 'fake-indexeddb/auto';

const message = (seq: number, fields: Partial<ServerMessage> = {}): ServerMessage => ({
  id: `m${seq}`,
  seq,
  content: `${seq}`,
  createdAt: new Date().toISOString(),
  ...fields,
});

const show = (element: ReactNode) => render(<QueryClientProvider client={queryClient}>{element}</QueryClientProvider>);

beforeEach(() => queryClient.clear());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function History({ id }: { id: string }) {
  const { isLoaded, isHydrating, isError } = useConversationHistory(id);
  const said = getCachedMessages(queryClient, id)?.messages.map(({ content }) => content) ?? [];
  return [isError ? 'failed' : isLoaded ? 'loaded' : 'waiting', isHydrating && '…', ...said].filter(Boolean).join(' ');
}

test('what the device has is shown before the service answers', async () => {
  const range = { from: 1, to: 2, hasMore: false, syncedSeq: 2 };
  await saveConversationMessages('known', [message(1), message(2)].map(normalizeChatMessage), range);
  const answers: ((answer: object) => void)[] = [];
  const { sent } = stubBackend(() => new Promise<object>((done) => answers.push(done)));
  const page = await show(<History id="known" />);
  await vi.waitFor(() => expect(page.textContent).toBe('loaded … 1 2'));
  await vi.waitFor(() => expect(sent[0]?.route).toBe('GET /conversations/known/messages?afterSeq=2'));
  await act(async () => answers[0]?.({ messages: [message(3)], hasMore: false }));
  await vi.waitFor(() => expect(sent[1]?.route).toBe('GET /conversations/known/messages'));
  await act(async () => answers[1]?.({ messages: [message(1), message(3)], hasMore: false }));
  await vi.waitFor(() => expect(page.textContent).toBe('loaded 1 3'));
});

test.each([
  [404, 'loaded', 'deleted'],
  [403, 'loaded', 'access_revoked'],
  [400, 'failed …', undefined],
])('a conversation whose history is refused with %i', async (status, shown, unavailableReason) => {
  const key = chatQueryKeys.conversations();
  queryClient.setQueryData(key, [{ id: 'refused' }]);
  stubBackend(() => status);
  const page = await show(<History id="refused" />);
  await vi.waitFor(() => expect(page.textContent).toBe(shown));
  expect(queryClient.getQueryData<Conversation[]>(key)?.[0]?.unavailableReason).toBe(unavailableReason);
});

test('a refused conversation stays marked through refetches of the list, until its history comes', async () => {
  let history: number | object = 403;
  stubBackend(({ route }) => (route === 'GET /conversations' ? { conversations: [{ id: 'closed' }] } : history));
  const refetchedReason = async () =>
    (await queryClient.fetchQuery({ ...conversationsQueryOptions, staleTime: 0 }))[0]?.unavailableReason;
  const open = async () => {
    const page = await show(<History id="closed" />);
    await vi.waitFor(() => expect(page.textContent).toBe('loaded'));
  };
  expect(await refetchedReason()).toBeUndefined();
  await open();
  expect(await refetchedReason()).toBe('access_revoked');
  history = { messages: [] };
  await open();
  expect(await refetchedReason()).toBeUndefined();
});

test('a history that did not come is asked for again while the conversation is open', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  let isUp = false;
  const { sent } = stubBackend(() => (isUp ? { messages: [message(1)], hasMore: false } : 503));
  const page = await show(<History id="tunnel" />);
  await vi.waitFor(() => expect(page.textContent).toBe('failed …'), { timeout: 5000 });
  expect(sent, 'one failure is not worth a word').toHaveLength(2);
  isUp = true;
  await act(() => vi.advanceTimersByTimeAsync(5000));
  await vi.waitFor(() => expect(page.textContent).toBe('loaded 1'));
});

test('an answer for a conversation that was left changes nothing in the next one', async () => {
  const answers = new Map<string, (answer: object) => void>();
  stubBackend(({ route }) => new Promise<object>((done) => answers.set(route.split('/')[2] ?? '', done)));
  function Desktop() {
    const [id, setId] = useState('first');
    return (
      <>
        <button onClick={() => setId('second')} />
        <History id={id} />
      </>
    );
  }
  const page = await show(<Desktop />);
  await vi.waitFor(() => expect(answers.has('first')).toBe(true));
  act(() => page.querySelector('button')?.click());
  await vi.waitFor(() => expect(answers.has('second')).toBe(true));
  await act(async () => answers.get('first')?.({ messages: [message(1)], hasMore: false }));
  await vi.waitFor(() => expect(getCachedMessages(queryClient, 'first')?.messages).toHaveLength(1));
  expect(page.textContent).toBe('waiting …');
});

/** A chat in which one can write; shows whether an answer may be seen coming. */
function Waiting() {
  const { isQuickReplyWindowOpen, noteMessageSent } = useReplyWatch('c');
  return <button onClick={noteMessageSent}>{isQuickReplyWindowOpen ? 'open' : 'closed'}</button>;
}

async function watch() {
  vi.useFakeTimers();
  const { sent } = stubBackend(() => ({ messages: [], hasMore: false }));
  const page = await show(<Waiting />);
  const write = () => act(() => page.querySelector('button')?.click());
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  const say = (fields: Partial<ServerMessage>) =>
    act(() =>
      updateCachedMessages(queryClient, 'c', () =>
        normalizeMessagePage({ messages: [message(1, fields)], hasMore: false }),
      ),
    );
  return { page, sent, write, pass, say };
}

test('an answer that the socket does not bring is asked for, at most every ten seconds and not for ever', async () => {
  const { page, sent, write, pass } = await watch();
  write();
  await pass(2900);
  expect(sent).toHaveLength(0);
  await pass(200);
  expect(sent).toHaveLength(1);
  await pass(42_000);
  expect(sent).toHaveLength(5);
  await pass(10_000);
  expect(sent).toHaveLength(5);

  expect(page.textContent).toBe('open');
  write();
  await pass(REPLY_CUE_TIMEOUT_MS - 55_000);
  expect(page.textContent, 'another message does not prolong it').toBe('closed');
});

test('the wait ends with an answer, not with what was said before', async () => {
  const { page, sent, write, pass, say } = await watch();
  write();
  await say({ createdAt: new Date(Date.now() - 1000).toISOString() });
  expect(page.textContent).toBe('open');
  await say({ id: 'reply', content: ' ', status: 'pending' });
  await pass(20_000);
  expect([page.textContent, sent.length], 'nothing is asked while it is written').toEqual(['open', 0]);
  await say({ id: 'reply' });
  expect(page.textContent).toBe('closed');
  await pass(20_000);
  expect(sent).toHaveLength(0);
});
