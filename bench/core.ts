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

const messagesFrom = (first: number, count: number): ServerMessage[] =>
  Array.from({ length: count }, (_, i) => ({
    id: `m${first + i}`,
    seq: first + i,
    senderType: 'agent',
    senderId: 'a1',
    content: `message ${first + i}`,
    createdAt: new Date((first + i) * 1000).toISOString(),
  }));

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

/** How many times as much 5,000 missed messages cost as 1,000: medians of runs taken in turn. */
async function compare(road: string, receive: (missed: ServerMessage[]) => unknown): Promise<void> {
  const times = new Map([1000, 5000].map((size) => [size, [] as number[]]));
  for (let round = 0; round < 45; round++) {
    for (const [size, taken] of times) {
      await openConversation(OPENED);
      answer = messagesFrom(OPENED + 1, size);
      const start = performance.now();
      await receive(answer);
      if (round >= 5) taken.push(performance.now() - start);
    }
  }
  const [small = NaN, large = NaN] = Array.from(times.values(), (taken) => taken.toSorted((a, b) => a - b)[20]);
  console.log(`5,000 missed messages ${road}: ${(large / small).toFixed(1)} times the cost of 1,000 (at most 5.5)`);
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
await compare('in one answer', () => syncConversation(queryClient, id, 'newer'));
await compare('one by one', async (missed) => {
  for (const message of missed) {
    receiveMessage(queryClient, id, normalizeChatMessage(message));
    await Promise.resolve(); // as between two frames of the socket
  }
});
