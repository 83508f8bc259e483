import { expect, test } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { conversationsQueryOptions } from './conversationsQuery.ts';
import { newConversationFinder } from './newConversation.ts';

test('a chat that the held list lacks since longer is not taken for the new one', async () => {
  const at = (ms: number) => new Date(Date.now() + ms).toISOString();
  const elsewhere = { id: 'elsewhere', lastMessageAt: at(-60_000) };
  let conversations = [elsewhere];
  stubBackend(() => ({ conversations }));
  queryClient.setQueryData(conversationsQueryOptions.queryKey, []);
  const find = newConversationFinder(() => true);
  expect(await find()).toBeUndefined();
  conversations = [elsewhere, { id: 'new', lastMessageAt: at(1000) }];
  expect(await find()).toBe('new');
});
