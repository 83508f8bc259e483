import { useChatMessages } from '#chat/send/useChatMessages.ts';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';
import type { ConversationSettings } from '#core/api/conversations.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ConversationMessages, type ConversationMessagesProps } from './ConversationMessages.tsx';

interface PrivateMessagesProps extends Omit<ConversationMessagesProps, 'conversationId' | 'speakerOf'> {
  conversation: PrivateConversation;
  settings?: ConversationSettings['settings'];
}

/** The messages of a private conversation, and what can be done with them. */
export function PrivateMessages({ conversation, settings, ...props }: PrivateMessagesProps) {
  const { conversationId, agentName, characterId } = conversation;
  const { chat } = useI18n();
  const messages = useChatMessages(conversationId, {
    onRecallError: () => props.onNotice(chat.recall_error),
    onDeleteError: () => props.onNotice(chat.delete_error),
  });
  return (
    <ConversationMessages
      {...props}
      conversationId={conversationId}
      agentName={agentName}
      agentAvatar={conversation.agentAvatar}
      agentAvatarVariants={conversation.agentAvatarVariants}
      characterId={characterId}
      peerUserId={conversation.peerUserId}
      interactionMode={settings?.interactionMode}
      sessionMode={settings?.sessionMode ?? conversation.sessionMode}
      speakerOf={({ role }) => (role === 'user' ? '我' : agentName)}
      onRecallMessage={messages.recallMessage}
      onDeleteMessage={messages.deleteMessage}
      onContextDeleteMessages={characterId ? messages.contextDeleteMessages : undefined}
      isRecallingMessage={messages.isRecalling}
      isDeletingMessage={messages.isDeleting}
      isContextDeletingMessages={messages.isContextDeleting}
    />
  );
}
