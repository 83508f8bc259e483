import type { QueryClient } from '@tanstack/react-query';
import { getConversationMessageContext } from '#core/api/conversations.ts';
import { findMessage, hasSeq, mergeMessageLists, normalizeMessagePage } from '#core/messages/model.ts';
import { getCachedMessages, updateCachedMessages } from '#core/messages/queries.ts';
import { syncConversationBackTo } from '#core/messages/sync.ts';

/**
 * Brings an old message into its conversation's page, with everything between it and now. Returns its id; fails when it
 * cannot be shown.
 */
export async function ensureMessageInCache(
  client: QueryClient,
  conversationId: string,
  message: { messageId: string; source: string },
  signal?: AbortSignal,
): Promise<string> {
  const { messageId, source } = message;
  const isCached = () => findMessage(getCachedMessages(client, conversationId), messageId) !== undefined;
  if (!isCached()) {
    const around = await getConversationMessageContext(conversationId, { messageId, source });
    const first = Math.min(...around.messages.filter(hasSeq).map(({ seq }) => seq));
    await syncConversationBackTo(client, conversationId, first, signal);
    if (!isCached() && !signal?.aborted) {
      // Paging doesn't reach what the service keeps apart, such as an archive.
      const { messages } = normalizeMessagePage({ messages: around.messages, hasMore: false });
      updateCachedMessages(client, conversationId, (page = { messages: [], hasMore: false }) => ({
        ...page,
        messages: mergeMessageLists(page.messages, messages, Infinity),
        isScrolledUp: true,
      }));
    }
    if (!isCached()) throw new Error('The message is not part of this conversation any more.');
  }
  return messageId;
}
