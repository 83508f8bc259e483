import { queryOptions } from '@tanstack/react-query';
import { getConversations } from '#core/api/conversations.ts';
import { chatQueryKeys } from '#core/query/keys.ts';
import { keepUnavailableMarks, normalizeConversation } from './conversations.ts';

/** Apart from the other queries: the start asks for the list before it has the code that syncs messages. */
export const conversationsQueryOptions = queryOptions({
  queryKey: chatQueryKeys.conversations(),
  async queryFn({ client, queryKey }) {
    const { conversations } = await getConversations();
    return keepUnavailableMarks(conversations.map(normalizeConversation), client.getQueryData(queryKey));
  },
  staleTime: 30_000,
});
