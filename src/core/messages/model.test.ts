import { afterEach, expect, test } from 'vitest';
import { AuthStore } from '#core/session/authStore.ts';
import {
  flattenStructuredContent,
  mergeMessageLists,
  normalizeChatMessage,
  normalizeMessagePage,
  sortMessagesBySeq,
  upsertMessage,
} from './model.ts';
import { normalizeToolCalls } from './readMessages.ts';
import { applyStreamChunk } from './streams.ts';
import type { ChatMessage } from './types.ts';

afterEach(() => AuthStore.setState({ user: null }));

const message = (seq: number | null, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id: `m${seq}`,
  seq,
  role: 'agent',
  content: `text ${seq}`,
  timestamp: new Date((seq ?? 0) * 1000).toISOString(),
  ...fields,
});

test.each([
  [
    '[{"type":"text","content":" Hi "},{"type":"voice_message","content":"you"}," there "]',
    'text',
    'Hi\n\nyou\n\nthere',
  ],
  ['[{"type":"emoji","content":"x"},{"type":"text","content":" "}]', undefined, undefined],
  [' [broken] ', 'text', undefined],
  ['[{"type":"text","content":"Hi"}]', 'image', undefined],
])('the answer %j of type %s is unpacked to %j', (content, type, shown = content) => {
  expect(flattenStructuredContent(content, type)).toBe(shown);
});

test("only the signed-in user's own messages are theirs, and only characters' answers are unpacked", () => {
  const list = '["Hi"]';
  const fromUser = { id: 'm', senderType: 'user', senderId: 'other', content: list };
  expect(normalizeChatMessage(fromUser)).toMatchObject({ role: 'user', content: list });
  AuthStore.setState({ user: { id: 'me' } });
  expect(normalizeChatMessage(fromUser)).toMatchObject({ role: 'agent', sender: { kind: 'user', id: 'other' } });
  const pending = normalizeChatMessage({ id: 'm', senderType: 'character', content: list, status: 'pending' });
  expect(pending).toMatchObject({ role: 'agent', content: 'Hi', isStreaming: true });
});

test('activity traces are left out of the messages', () => {
  const messages = [{ id: 'a', contentType: 'activity_trace' }, { id: 'b' }];
  expect(normalizeMessagePage({ messages, hasMore: true })).toMatchObject({ messages: [{ id: 'b' }], hasMore: true });
});

test('tool calls are read in their older form too', () => {
  const calls = normalizeToolCalls([{ name: 'fs_read', input: { path: '/' }, status: 'odd' }, { id: 'nameless' }, 1]);
  const read = { id: 'fs_read:history', tool: 'fs_read', args: { path: '/' }, status: 'done', category: 'device' };
  expect(calls).toEqual([{ ...read, startedAt: '' }]);
});

test('sorting loses and repeats nothing, wherever failed sends and broken replies stand', () => {
  const failed = (id: string, time: number) =>
    message(null, { id, sendStatus: 'failed', timestamp: Number.isNaN(time) ? '' : new Date(time).toISOString() });
  // Times run against the numbers, so that no single order suits both.
  const list = [
    message(3, { timestamp: new Date(1000).toISOString() }),
    failed('early', 0),
    message(null, { id: 'pending' }),
    message(1, { timestamp: new Date(3000).toISOString() }),
    failed('between', 2000),
    message(null, { id: 'broken off', isStreaming: false, timestamp: new Date(2500).toISOString() }),
    failed('timeless', NaN),
    message(2),
  ];
  const ids = sortMessagesBySeq(list).map(({ id }) => id);
  expect(ids).toEqual(['early', 'between', 'broken off', 'm1', 'm2', 'm3', 'pending', 'timeless']);
});

test('a merged list keeps the newest 500', () => {
  const run = (first: number) => Array.from({ length: 400 }, (_, i) => message(first + i));
  const merged = mergeMessageLists(run(401), run(1));
  expect([merged.length, merged[0]?.seq, merged.at(-1)?.seq]).toEqual([500, 301, 800]);
});

test('text that streams in changes one message and leaves all others as they are', () => {
  const chunk = (content: string) => ({ id: 'stream', content, timestamp: '' });
  const page = applyStreamChunk({ messages: [message(1), message(2)], hasMore: false }, chunk('He'));
  const next = applyStreamChunk(page, chunk('Hello'));
  expect(next.messages.map((one, i) => one === page.messages[i])).toEqual([true, true, false]);
  expect(next.messages[2]).toMatchObject({ content: 'Hello', isStreaming: true });
  expect(applyStreamChunk(next, chunk('Hel')).messages[2]).toBe(next.messages[2]);
});

test('a message that comes again unchanged stays the same object', () => {
  const come = () => message(1, { parts: [{ type: 'text', text: 'a' }], sender: { kind: 'agent', id: 'a' } });
  const page = upsertMessage(undefined, come());
  expect(upsertMessage(page, come()).messages[0]).toBe(page.messages[0]);
});
