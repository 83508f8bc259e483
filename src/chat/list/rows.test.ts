import { expect, test } from 'vitest';
import type { ChatMessage } from '#core/messages/types.ts';
import { createRowKeys } from './rowKeys.ts';
import { annotateSenderGroups, splitAgentBubbles } from './rows.ts';

const start = Date.parse('2026-01-01T10:00:00Z');
const minutes = (count: number) => new Date(start + count * 60_000).toISOString();

const message = (id: string, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  role: 'agent',
  content: id,
  timestamp: minutes(0),
  ...fields,
});

const approval = {
  status: 'approval_required',
  ok: false,
  tool: 'shell_exec',
  approvalRequestId: '1',
  message: '',
  expiresAt: '',
};
const toolCalls: ChatMessage['toolCalls'] = [
  { id: 't', tool: 'shell_exec', args: {}, status: 'done', startedAt: '', result: approval },
];

// Twenty characters keep the next bubble waiting for 1,100 ms, five for the shortest time, 450 ms.
const reply = { content: `${'一'.repeat(20)}\r\n \n五个字符的\n\n\n完` };

test('the bubbles of a new reply appear one after the other', () => {
  const seenAfter = (ms: number) => {
    const { messages, nextRevealAt } = splitAgentBubbles([message('m', reply)], start + ms);
    return [messages.map(({ id }) => id).join(' '), nextRevealAt && nextRevealAt - start];
  };
  expect(seenAfter(-300_000)).toEqual(['m__part_0', 1100]);
  expect(seenAfter(1099)).toEqual(['m__part_0', 1100]);
  expect(seenAfter(1100)).toEqual(['m__part_0 m__part_1', 1550]);
  expect(seenAfter(1550)).toEqual(['m__part_0 m__part_1 m__part_2', null]);
});

test.each<[string, Partial<ChatMessage>, number]>([
  ['a reply that was watched while it was written', { ...reply, isStreaming: false }, 3],
  ['one that is still being written', { ...reply, isStreaming: true }, 1],
  ['a voice with several paragraphs', { ...reply, contentType: 'voice', fileId: 'f' }, 1],
  ['words in parts', { ...reply, isStreaming: false, parts: [{ type: 'text', text: reply.content }] }, 3],
  ['words with pictures', { ...reply, isStreaming: false, parts: [{ type: 'image', fileId: 'f' }] }, 1],
  ['what the user wrote', { ...reply, role: 'user' }, 1],
  ['a time that cannot be read', { ...reply, timestamp: '' }, 3],
  ['nothing yet', { content: ' ', isStreaming: true }, 0],
  ['a voice whose words are not known', { content: '', contentType: 'voice', fileId: 'f' }, 1],
  ['only a request for consent', { content: '', toolCalls }, 1],
])('bubbles of %s', (_, fields, count) => {
  expect(splitAgentBubbles([message('m', fields)], start).messages).toHaveLength(count);
});

test('a request for consent stands once, below the whole reply', () => {
  const { messages } = splitAgentBubbles([message('m', { ...reply, toolCalls })], Infinity);
  expect(messages.map((bubble) => bubble.toolCalls?.length ?? 0)).toEqual([0, 0, 1]);
});

test('senders form groups until they pause for more than five minutes', () => {
  const messages = [
    message('a', { senderId: '1' }),
    message('b', { senderId: '1', timestamp: minutes(5) }),
    message('c', { senderId: '1', timestamp: minutes(10.001) }),
    message('d', { senderId: '2', timestamp: minutes(11) }),
    message('e', { role: 'user', timestamp: minutes(12) }),
  ];
  const marks = annotateSenderGroups(messages, 'group').map((row) =>
    [row.id, row.showTimeDivider && 'time', row.showName && 'name', row.isLastOfSenderGroup && 'last'].filter(Boolean),
  );
  expect(marks.join(' ')).toBe('a,time,name b,last c,time,name,last d,name,last e,last');
});

test('while a reply is written, all other rows stay the same objects', () => {
  const others = [message('a'), message('b', reply)];
  const rowsWith = (content: string) =>
    annotateSenderGroups(
      splitAgentBubbles([...others, message('s', { content, isStreaming: true })], Infinity).messages,
    );
  const [before, after] = [rowsWith('今'), rowsWith('今天')];
  expect(after.map((row, i) => row === before[i])).toEqual([true, true, true, true, false]);
});

test('a row keeps its key when its message is stored or cut', () => {
  const keyOf = createRowKeys();
  const sent = message('msg_1', { role: 'user', clientMsgId: 'msg_1', localMessageId: 'msg_1' });
  const written = message('stream', { isStreaming: true });
  expect([sent, written].map(keyOf)).toEqual(['msg_1', 'stream']);

  const stored = message('uuid-1', { role: 'user', clientMsgId: 'msg_1' });
  const finished = message('uuid-2', { ...reply, localMessageId: 'stream', isStreaming: false });
  const bubbles = splitAgentBubbles([stored, finished]).messages;
  expect(bubbles.map(keyOf)).toEqual(['msg_1', 'stream', 'stream__part_1', 'stream__part_2']);
});
