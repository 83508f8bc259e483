import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useRef, type RefObject } from 'react';
import { characterDetailQueryOptions } from '#chat/characterQueries.ts';
import { ChatDock } from '#chat/composer/ChatDock.tsx';
import { GuestQuotaBanner } from '#chat/composer/GuestQuotaBanner.tsx';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';
import { getConversationUnavailableNotice } from '#core/messages/preview.ts';
import { useToast } from '#shell/ui/useToast.tsx';
import { ChatFrame, ChatNotice } from './ChatFrame.tsx';
import { ChatHeader } from './ChatHeader.tsx';
import { conversationSettingsQuery } from './conversationQueries.ts';
import { PrivateMessages } from './PrivateMessages.tsx';
import { useConversationActions } from './useConversationActions.ts';
import { useConversationEntry } from './useConversationEntry.ts';
import { useConversationHistory } from './useConversationHistory.ts';
import { useReplyWatch } from './useReplyWatch.ts';
import { useSendErrors } from './useSendErrors.ts';

/** A conversation with one character or one person. */
export function PrivateChatPage(conversation: PrivateConversation) {
  const voiceNoticeRef = useRef(false);
  // A desktop goes from one conversation to another without leaving the page.
  return <PrivateChat key={conversation.agentId} conversation={conversation} voiceNoticeRef={voiceNoticeRef} />;
}

interface PrivateChatProps {
  conversation: PrivateConversation;
  voiceNoticeRef: RefObject<boolean>;
}

function PrivateChat({ conversation, voiceNoticeRef }: PrivateChatProps) {
  const { agentId: conversationId, agentName, characterId, unavailableReason } = conversation;
  const client = useQueryClient();
  const [toast, showToast] = useToast(3000, 'chat-action-toast');

  useConversationEntry(conversationId, { tellService: true });
  const { isLoaded, isHydrating } = useConversationHistory(conversationId);
  const { isQuickReplyWindowOpen, noteMessageSent } = useReplyWatch(conversationId);
  const { focusedMessageId } = useConversationActions(conversationId);
  const { data: { settings } = {} } = useQuery(conversationSettingsQuery(conversationId));
  const handleSendError = useSendErrors(conversationId, showToast);

  const mentionVoice = async () => {
    if (!characterId || voiceNoticeRef.current) return;
    const { agent } = await client.fetchQuery({ ...characterDetailQueryOptions(characterId), staleTime: 30_000 });
    if (agent.voiceId || voiceNoticeRef.current) return;
    voiceNoticeRef.current = true;
    showToast('当前角色未个性化语音，需要在侧边栏角色编辑进行语音个性化设置');
  };

  const notice = unavailableReason && getConversationUnavailableNotice(unavailableReason);
  return (
    <ChatFrame
      conversationId={conversationId}
      isLoaded={isLoaded}
      background={settings}
      header={<ChatHeader conversation={conversation} isAnswerExpected={isQuickReplyWindowOpen} />}
      footer={
        notice ? (
          <ChatNotice title={notice.title} message={notice.message} testId="chat-unavailable-panel" />
        ) : (
          <ChatDock
            conversationId={conversationId}
            name={agentName}
            attachments="all"
            onMessageSubmitted={noteMessageSent}
            onSendError={handleSendError}
          />
        )
      }
    >
      <GuestQuotaBanner />
      <PrivateMessages
        conversation={conversation}
        settings={settings}
        isLoaded={isLoaded}
        isHistoryHydrating={isHydrating}
        focusedMessageId={focusedMessageId}
        onSent={noteMessageSent}
        onSendError={handleSendError}
        onVoiceNotPersonalized={() => void mentionVoice().catch(() => {})}
        say={showToast}
      />
      {toast}
    </ChatFrame>
  );
}
