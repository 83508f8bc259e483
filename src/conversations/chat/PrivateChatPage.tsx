import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback, useRef, type RefObject } from 'react';
import { characterDetailQueryOptions } from '#chat/characterQueries.ts';
import { ChatDock } from '#chat/composer/ChatDock.tsx';
import { GuestQuotaBanner } from '#chat/composer/GuestQuotaBanner.tsx';
import { useReadReceiptGate } from '#chat/composer/readReceipts.ts';
import { MessageSendFailedError } from '#chat/send/payload.ts';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';
import { getConversationUnavailableNotice } from '#core/messages/preview.ts';
import type { UnavailableReason } from '#core/messages/types.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { PageSpinner } from '#shell/ui/Spinner.tsx';
import { useToast } from '#shell/ui/useToast.tsx';
import { ChatErrorToast } from './ChatErrorToast.tsx';
import { ChatGround } from './ChatGround.tsx';
import { ChatHeader } from './ChatHeader.tsx';
import { conversationSettingsQuery } from './conversationQueries.ts';
import { LiveMessages } from './LiveMessages.tsx';
import { PrivateMessages } from './PrivateMessages.tsx';
import { useConversationActions } from './useConversationActions.ts';
import { useConversationEntry } from './useConversationEntry.ts';
import { noteUnavailable, useConversationHistory } from './useConversationHistory.ts';
import { useReplyWatch } from './useReplyWatch.ts';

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
  const { isReadReceiptEnabled, containerProps } = useReadReceiptGate({ enabled: useIsDesktop() });
  const [toast, showToast] = useToast(3000, 'chat-action-toast');

  useConversationEntry(conversationId, { tellService: true });
  const { isLoaded, isHydrating } = useConversationHistory(conversationId);
  const { isQuickReplyWindowOpen, noteMessageSent } = useReplyWatch(conversationId);
  const { focusedMessageId } = useConversationActions(conversationId);
  const { data: { settings } = {} } = useQuery(conversationSettingsQuery(conversationId));

  const handleSendError = useCallback(
    (error: unknown) => {
      // A message that could not be sent says so itself, in its place.
      if (noteUnavailable(client, conversationId, error) || error instanceof MessageSendFailedError) return;
      showToast(error instanceof Error ? error.message : String(error));
    },
    [client, conversationId, showToast],
  );

  const mentionVoice = async () => {
    if (!characterId || voiceNoticeRef.current) return;
    const { agent } = await client.fetchQuery({ ...characterDetailQueryOptions(characterId), staleTime: 30_000 });
    if (agent.voiceId || voiceNoticeRef.current) return;
    voiceNoticeRef.current = true;
    showToast('当前角色未个性化语音，需要在侧边栏角色编辑进行语音个性化设置');
  };

  return (
    <div {...containerProps} className="page-ambient flex h-full flex-col">
      <ChatHeader conversation={conversation} isAnswerExpected={isQuickReplyWindowOpen} />
      <ChatGround settings={settings}>
        <GuestQuotaBanner />
        {isLoaded ? (
          <PrivateMessages
            conversation={conversation}
            settings={settings}
            isHydrating={isHydrating}
            focusedMessageId={focusedMessageId}
            onSent={noteMessageSent}
            onSendError={handleSendError}
            onVoiceNotPersonalized={() => void mentionVoice().catch(() => {})}
            say={showToast}
          />
        ) : (
          <PageSpinner />
        )}
      </ChatGround>
      {unavailableReason ? (
        <UnavailableNotice reason={unavailableReason} />
      ) : (
        <ChatDock
          conversationId={conversationId}
          name={agentName}
          attachments="all"
          onMessageSubmitted={noteMessageSent}
          onSendError={handleSendError}
        />
      )}
      <LiveMessages
        conversationId={conversationId}
        isMessagesLoaded={isLoaded}
        isReadReceiptEnabled={isReadReceiptEnabled}
      />
      {toast}
      <ChatErrorToast />
    </div>
  );
}

function UnavailableNotice({ reason }: { reason: UnavailableReason }) {
  const { title, message } = getConversationUnavailableNotice(reason);
  return (
    <footer className="px-4 pb-[calc(var(--safe-bottom)+12px)] md:px-6">
      <div
        data-testid="chat-unavailable-panel"
        className="bg-surface mx-auto max-w-4xl rounded-2xl border px-5 py-4 text-center"
      >
        <p className="text-sm font-medium">{title}</p>
        <p className="text-2sm text-muted mt-1">{message}</p>
      </div>
    </footer>
  );
}
