// What messages cost that stream in, and those that were missed.
import { api } from '#core/http/request.ts';
import { normalizeConversation } from '#core/messages/conversations.ts';
import { receiveMessage, receiveStreamChunk } from '#core/messages/intake.ts';
import { normalizeChatMessage } from '#core/messages/model.ts';
import { getCachedMessages } from '#core/messages/queries.ts';
import { syncConversation } from '#core/messages/sync.ts';
import type { ServerMessage } from '#core/messages/types.ts';
import { queryClient } from '#core/query/client.ts';
import { chatQueryKeys } from '#core/query/keys.ts';

const id = 'c1';
/** The length of a page that has been in use for a while. */
const OPENED = 500;

const message = (seq: number): ServerMessage => ({
  id: `m${seq}`,
  seq,
  senderType: 'agent',
  senderId: 'a1',
  content: `message ${seq}`,
  createdAt: new Date(seq * 1000).toISOString(),
});

const messagesFrom = (first: number, count: number) => Array.from({ length: count }, (_, i) => message(first + i));

let answer: ServerMessage[] = [];
// Neither the network nor the device's database belongs to what is measured.
Object.assign(api, { get: () => Promise.resolve({ messages: answer, hasMore: false }) });
let drawFrame: () => void;
Object.assign(globalThis, {
  requestAnimationFrame: (draw: () => void) => (drawFrame = draw),
  cancelAnimationFrame: () => undefined,
});

async function openConversation(messages: number): Promise<void> {
  queryClient.clear();
  queryClient.setQueryData(chatQueryKeys.conversations(), [normalizeConversation({ id, type: 'private' })]);
  answer = messagesFrom(1, messages);
  await syncConversation(queryClient, id);
}

/** How many times as much 5,000 missed messages cost as 1,000: the median of many comparisons. */
async function compare(road: string, receive: (missed: number) => Promise<unknown>): Promise<void> {
  const measure = async (size: number) => {
    await openConversation(OPENED);
    const start = performance.now();
    await receive(size);
    return performance.now() - start;
  };
  const ratios: number[] = [];
  for (let round = 0; round < 25; round++) {
    const large = await measure(5000);
    // As long a time for both, so that whatever else the machine does falls on both.
    let small = 0;
    for (let run = 0; run < 5; run++) small += (await measure(1000)) / 5;
    if (round >= 5) ratios.push(large / small);
  }
  const median = ratios.toSorted((a, b) => a - b)[10] ?? NaN;
  console.log(`5,000 missed messages ${road}: ${median.toFixed(1)} times the cost of 1,000 (at most 5.5)`);
}

/** What a reply does to a long page while its text streams in, ten pieces a frame. */
async function countChanges(): Promise<void> {
  await openConversation(OPENED);
  const messages = () => getCachedMessages(queryClient, id)?.messages ?? [];
  const changed = new Set<number>();
  let writes = 0;
  const stop = queryClient.getQueryCache().subscribe(({ type }) => void (writes += type === 'updated' ? 1 : 0));
  for (let frame = 0; frame < 100; frame++) {
    const before = messages();
    for (let piece = 0; piece < 10; piece++) receiveStreamChunk(queryClient, id, 'stream', 'word ');
    drawFrame();
    changed.add(messages().filter((message, i) => message !== before[i]).length);
  }
  stop();
  console.log(`1,000 pieces of a streamed reply in 100 frames: the page changes ${writes} times (at most 100),`);
  console.log(`  each time ${[...changed].join(' or ')} of ${messages().length} messages (1)`);
}

await countChanges();
await compare('in one answer', (missed) => {
  answer = messagesFrom(OPENED + 1, missed);
  return syncConversation(queryClient, id, 'newer');
});
await compare('one by one', async (missed) => {
  for (let i = 1; i <= missed; i++) {
    receiveMessage(queryClient, id, normalizeChatMessage(message(OPENED + i)));
    await Promise.resolve(); // as between two frames of the socket
  }
});
