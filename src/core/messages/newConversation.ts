import { getConversations } from '#core/api/conversations.ts';
import { newRowFinder } from '#core/http/sendOrFind.ts';
import { queryClient } from '#core/query/client.ts';
import { earliestNewTime } from '#core/status/serviceClock.ts';
import { conversationsQueryOptions } from './conversationsQuery.ts';
import type { ServerConversation } from './types.ts';

/** For `sendOrFind`, with a change that makes a conversation: finds the id of the one that has come since. */
export function newConversationFinder(isThisOne: (conversation: ServerConversation) => boolean) {
  const start = earliestNewTime();
  // The held list may be an old one, and lack others.
  const isNew = ({ lastMessageAt }: ServerConversation) => !(Date.parse(lastMessageAt ?? '') < start);
  const find = newRowFinder(
    queryClient.getQueryData(conversationsQueryOptions.queryKey),
    async () => (await getConversations()).conversations,
    (conversation) => isNew(conversation) && isThisOne(conversation),
  );
  return async () => (await find())?.id;
}
