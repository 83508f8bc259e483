import { getConversations } from '#core/api/conversations.ts';
import { newRowFinder } from '#core/http/sendOrFind.ts';
import { queryClient } from '#core/query/client.ts';
import { conversationsQueryOptions } from './conversationsQuery.ts';
import type { ServerConversation } from './types.ts';

/** For `sendOrFind`, with a change that makes a conversation: finds the id of the one that has come since. */
export function newConversationFinder(isThisOne: (conversation: ServerConversation) => boolean) {
  const find = newRowFinder(
    queryClient.getQueryData(conversationsQueryOptions.queryKey),
    async () => (await getConversations()).conversations,
    isThisOne,
  );
  return async () => (await find())?.id;
}
