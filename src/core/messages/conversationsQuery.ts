import { queryOptions } from '@tanstack/react-query';
import { getConversations } from '#core/api/conversations.ts';
import { chatQueryKeys } from '#core/query/keys.ts';
import { keepNewMessages, keepReadAndUnavailable, normalizeConversation } from './conversations.ts';
import type { Conversation, MessagePage } from './types.ts';

/** Apart from the other queries: the start asks for the list before it has the code that syncs messages. */
export const conversationsQueryOptions = queryOptions({
  queryKey: chatQueryKeys.conversations(),
  async queryFn({ client, queryKey }) {
    const read = () => client.getQueryData<Conversation[]>(queryKey) ?? [];
    const before = read();
    const { conversations } = await getConversations();
    const now = read();
    const countAfter = (id: string, lastSeq: number) =>
      client
        .getQueryData<MessagePage>(chatQueryKeys.messages(id))
        ?.messages.filter(({ role, seq }) => role === 'agent' && (seq ?? 0) > lastSeq).length ?? 0;
    const list = keepNewMessages(conversations.map(normalizeConversation), before, now, countAfter);
    return keepReadAndUnavailable(list, now);
  },
  staleTime: 30_000,
});
