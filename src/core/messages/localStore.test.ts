import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { changeMessage, dropMessages, receiveMessage } from './intake.ts';
import { loadConversationMessages } from './localStore.ts';

test('what becomes of a message later is there at the next visit, also in chats that are not in memory', async () => {
  for (const seq of [1, 2, 3])
    receiveMessage(queryClient, 'c1', { id: `m${seq}`, seq, role: 'agent', content: 'Hello', timestamp: '' });
  expect((await loadConversationMessages('c1')).messages).toHaveLength(3);
  queryClient.clear();

  changeMessage(queryClient, 'c1', 'm1', { content: 'Hello!' });
  changeMessage(queryClient, 'c1', 'm2', { contentType: 'voice', fileId: 'f1' });
  dropMessages(queryClient, 'c1', ['m3']);
  const { messages } = await loadConversationMessages('c1');
  expect(messages).toMatchObject([{ content: 'Hello!' }, { contentType: 'voice', fileId: 'f1' }]);
});
