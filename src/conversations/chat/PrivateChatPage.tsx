import { useQuery } from '@tanstack/react-query';
import { memo, useCallback, useEffect, useState } from 'react';
import { ChatDock } from '#chat/composer/ChatDock.tsx';
import { GuestQuotaBanner } from '#chat/composer/GuestQuotaBanner.tsx';
import type { PrivateChatPageProps, PrivateConversation } from '#conversations/home/privateConversation.ts';
import { RecentWechatEntry } from '#conversations/records/RecentWechatEntry.tsx';
import { useWechatRecordView } from '#conversations/records/useWechatRecordView.ts';
import { WechatRecordPage } from '#conversations/records/WechatRecordPage.tsx';
import { getConversationUnavailableNotice } from '#core/messages/preview.ts';
import type { UnavailableReason } from '#core/messages/types.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { ChatFrame, ChatNotice } from './ChatFrame.tsx';
import { ChatHeader } from './ChatHeader.tsx';
import { ChatOptions } from './ChatOptions.tsx';
import { conversationSettingsQuery } from './conversationQueries.ts';
import { createGivenHints, GivenHintsContext } from './pageHints.ts';
import { PrivateMessages } from './PrivateMessages.tsx';
import { ShareCharacter } from './ShareCharacter.tsx';
import { useConversationActions } from './useConversationActions.ts';
import { useConversationEntry } from './useConversationEntry.ts';
import { type ConversationHistory, useConversationHistory } from './useConversationHistory.ts';
import { useReplyWatch } from './useReplyWatch.ts';
import { useSendErrors } from './useSendErrors.ts';
import { useVoiceNotice } from './useVoiceNotice.ts';

/** A conversation with one character or one person, or what was said with the character in WeChat. */
export const PrivateChatPage = memo(function PrivateChatPage({
  agentId: conversationId,
  ...details
}: PrivateChatPageProps) {
  const [givenHints] = useState(createGivenHints);
  useEffect(() => trackEvent('chat_search_opened'), []);
  // A desktop goes from one conversation to another without leaving the page.
  return (
    <GivenHintsContext value={givenHints}>
      <OpenConversation key={conversationId} conversation={{ conversationId, ...details }} />
    </GivenHintsContext>
  );
});

/** The conversation is entered and read, whether its chat or its WeChat record is shown. */
function OpenConversation({ conversation }: { conversation: PrivateConversation }) {
  const { conversationId, characterId, wechatThread: thread } = conversation;
  const [isRecordOpen, setIsRecordOpen] = useWechatRecordView();
  useConversationEntry(conversationId, { tellService: true });
  const history = useConversationHistory(conversationId);
  if (isRecordOpen && thread && characterId) {
    return (
      <WechatRecordPage
        key={thread.conversationId}
        conversation={{ ...conversation, characterId }}
        threadId={thread.conversationId}
        isChatLoaded={history.isLoaded}
        onOpenRecord={() => setIsRecordOpen(true)}
        onLeave={() => setIsRecordOpen(false)}
      />
    );
  }
  return <PrivateChat conversation={conversation} history={history} onOpenRecord={() => setIsRecordOpen(true)} />;
}

interface PrivateChatProps {
  conversation: PrivateConversation;
  onOpenRecord: () => void;
  history: ConversationHistory;
}

function PrivateChat({ conversation, history, onOpenRecord }: PrivateChatProps) {
  const { conversationId, agentName, characterId, wechatThread } = conversation;
  const [pageNotice, showNotice] = usePageNotice(3000, 'chat-action-toast');
  const [opened, setOpened] = useState<'options' | 'share' | null>(null);
  const close = () => setOpened(null);

  const { isQuickReplyWindowOpen, noteMessageSent, stopWaiting } = useReplyWatch(conversationId);
  const actions = useConversationActions(conversationId);
  const { data: { settings } = {} } = useQuery(conversationSettingsQuery(conversationId));
  const [unavailableReason, noteRefusal] = useUnavailableReason(conversation.unavailableReason);
  const handleSendError = useSendErrors(conversationId, showNotice, noteRefusal);
  const mentionVoice = useVoiceNotice(characterId, showNotice);

  const notice = unavailableReason && getConversationUnavailableNotice(unavailableReason);
  return (
    <ChatFrame
      conversationId={conversationId}
      isLoaded={history.isLoaded}
      background={settings}
      header={
        <ChatHeader
          conversation={conversation}
          isAnswerExpected={isQuickReplyWindowOpen}
          onOpenRecord={wechatThread ? onOpenRecord : undefined}
          onShare={characterId ? () => setOpened('share') : undefined}
          onOpenOptions={() => setOpened('options')}
        />
      }
      footer={
        notice ? (
          <ChatNotice title={notice.title} message={notice.message} testId="chat-unavailable-panel" />
        ) : (
          <ChatDock
            conversationId={conversationId}
            agentName={agentName}
            attachments="all"
            onMessageSubmitted={noteMessageSent}
            onSendError={handleSendError}
          />
        )
      }
    >
      <GuestQuotaBanner />
      {wechatThread && <RecentWechatEntry thread={wechatThread} onOpen={onOpenRecord} />}
      <PrivateMessages
        conversation={conversation}
        settings={settings}
        history={history}
        focusedMessageId={actions.focusedMessageId}
        onSent={noteMessageSent}
        onSendError={handleSendError}
        onVoiceNotPersonalized={mentionVoice}
        onNotice={showNotice}
      />
      <ChatOptions
        conversation={conversation}
        actions={actions}
        isOpen={opened === 'options'}
        onClose={close}
        onReset={stopWaiting}
        onNotice={showNotice}
      />
      {characterId && (
        <ShareCharacter
          conversation={{ ...conversation, characterId }}
          isOpen={opened === 'share'}
          onClose={close}
          onNotice={showNotice}
        />
      )}
      {pageNotice}
    </ChatFrame>
  );
}

/** Why nothing can be written here: what the list says of it, until a refused message knows better. */
function useUnavailableReason(listed?: UnavailableReason) {
  const [known, setKnown] = useState({ listed, reason: listed });
  if (known.listed !== listed) setKnown({ listed, reason: listed });
  const note = useCallback((reason: UnavailableReason) => setKnown((now) => ({ ...now, reason })), []);
  return [known.reason, note] as const;
}
