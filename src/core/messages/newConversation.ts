import { getConversations } from '#core/api/conversations.ts';
import { queryClient } from '#core/query/client.ts';
import { conversationsQueryOptions } from './conversationsQuery.ts';
import type { ServerConversation } from './types.ts';

/**
 * For `sendOrFind`, with a change that makes a conversation: remembers the list as it is now, and finds the id of the one
 * that has come since.
 */
export function newConversationFinder(isThisOne: (conversation: ServerConversation) => boolean) {
  const known = queryClient.getQueryData(conversationsQueryOptions.queryKey)?.map(({ id }) => id);
  return async (): Promise<string | undefined> => {
    if (!known) return undefined;
    const { conversations } = await getConversations();
    return conversations.find((conversation) => !known.includes(conversation.id) && isThisOne(conversation))?.id;
  };
}
