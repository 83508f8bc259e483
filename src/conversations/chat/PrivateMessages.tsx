import { useState } from 'react';
import { ChatMessageList } from '#chat/list/ChatMessageList.tsx';
import { useRemoveMessages, useSendMessage } from '#chat/send/useChatMessages.ts';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';
import type { ConversationSettings } from '#core/api/conversations.ts';
import { useLoadOlderMessages } from '#core/messages/queries.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { copyMessages } from './copyMessages.ts';

interface PrivateMessagesProps {
  conversation: PrivateConversation;
  settings?: ConversationSettings['settings'];
  isHydrating: boolean;
  focusedMessageId?: string | null;
  onSent: () => void;
  onSendError: (error: unknown) => void;
  onVoiceNotPersonalized: () => void;
  /** Shows a short message. */
  say: (message: string) => void;
}

/** The messages of a private conversation, and what can be done with them. */
export function PrivateMessages(props: PrivateMessagesProps) {
  const { conversation, settings, say } = props;
  const { agentId: conversationId, agentName, characterId } = conversation;
  const { chat } = useI18n();
  const { loadOlder, isLoading, hasMore } = useLoadOlderMessages(conversationId);
  const { retryMessage } = useSendMessage(conversationId);
  const messages = useRemoveMessages(conversationId, {
    onRecallError: () => say(chat.recall_error),
    onDeleteError: () => say(chat.delete_error),
  });
  const [retryTarget, setRetryTarget] = useState<string | null>(null);

  const retry = () => {
    setRetryTarget(null);
    if (retryTarget) retryMessage(retryTarget).then(props.onSent, props.onSendError);
  };

  return (
    <>
      <ChatMessageList
        conversationIdOverride={conversationId}
        agentName={agentName}
        agentAvatar={conversation.agentAvatar}
        agentAvatarVariants={conversation.agentAvatarVariants}
        characterId={characterId}
        peerUserId={conversation.peerUserId}
        interactionMode={settings?.interactionMode}
        sessionMode={settings?.sessionMode ?? conversation.sessionMode}
        isHistoryHydrating={props.isHydrating}
        focusedMessageId={props.focusedMessageId}
        hasMore={hasMore}
        isLoadingOlder={isLoading}
        onLoadOlder={loadOlder}
        onRetryFailedMessage={setRetryTarget}
        onRecallMessage={messages.recallMessage}
        onDeleteMessage={messages.deleteMessage}
        onContextDeleteMessages={characterId ? messages.contextDeleteMessages : undefined}
        onShareMessages={(chosen) => copyMessages(chosen, ({ role }) => (role === 'user' ? '我' : agentName), say)}
        isRecallingMessage={messages.isRecalling}
        isDeletingMessage={messages.isDeleting}
        isContextDeletingMessages={messages.isContextDeleting}
        onVoiceNotPersonalized={props.onVoiceNotPersonalized}
      />
      <ConfirmDialog
        isOpen={retryTarget !== null}
        onClose={() => setRetryTarget(null)}
        onConfirm={retry}
        title="重新发送这条消息？"
        description="这条消息仍保留在本地，确认后会再次尝试发送到远端。"
        confirmLabel="重新发送"
        cancelLabel="取消"
        confirmTestId="chat-retry-message-confirm-btn"
        cancelTestId="chat-retry-message-cancel-btn"
      />
    </>
  );
}
