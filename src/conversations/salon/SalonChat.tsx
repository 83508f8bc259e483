import { ChatDock } from '#chat/composer/ChatDock.tsx';
import { ChatMessageList } from '#chat/list/ChatMessageList.tsx';
import { useChatMessages } from '#chat/send/useChatMessages.ts';
import { useConversationEntry } from '#conversations/chat/useConversationEntry.ts';
import { useConversationHistory } from '#conversations/chat/useConversationHistory.ts';
import { useLoadOlderMessages } from '#core/messages/queries.ts';

export interface Salon {
  conversationId: string;
  characterId?: string;
}

/** The conversation with the guide, whose messages are there already. */
export function SalonChat({ conversationId, characterId }: Salon) {
  useConversationEntry(conversationId, { tellService: true });
  const { isHydrating } = useConversationHistory(conversationId);
  const { loadOlder, isLoading, hasMore } = useLoadOlderMessages(conversationId);
  const { retryMessage } = useChatMessages(conversationId);
  return (
    <main className="flex min-h-0 flex-1 flex-col">
      <ChatMessageList
        agentName="小栗"
        agentAvatar={null}
        characterId={characterId}
        conversationIdOverride={conversationId}
        isHistoryHydrating={isHydrating}
        hasMore={hasMore}
        isLoadingOlder={isLoading}
        onLoadOlder={loadOlder}
        // What fails again says so in its place.
        onRetryFailedMessage={(localMessageId) => void retryMessage(localMessageId).catch(() => {})}
      />
      <div className="border-t">
        <ChatDock conversationId={conversationId} agentName="小栗" testIdPrefix="onboarding-salon" />
      </div>
    </main>
  );
}
