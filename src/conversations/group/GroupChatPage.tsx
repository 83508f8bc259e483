import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { ChatDock } from '#chat/composer/ChatDock.tsx';
import { useFromMessages } from '#chat/send/useChatMessages.ts';
import { ChatFrame, ChatNotice } from '#conversations/chat/ChatFrame.tsx';
import { ConversationMessages } from '#conversations/chat/ConversationMessages.tsx';
import { conversationMemberSettingsQuery } from '#conversations/chat/conversationQueries.ts';
import { useConversationActions } from '#conversations/chat/useConversationActions.ts';
import { useConversationEntry } from '#conversations/chat/useConversationEntry.ts';
import { useConversationHistory } from '#conversations/chat/useConversationHistory.ts';
import { useSendErrors } from '#conversations/chat/useSendErrors.ts';
import { type GroupConversation, resolveMessageSender } from '#conversations/home/groupConversation.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { senderProfilePath } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { GroupChatOptions } from './GroupChatOptions.tsx';
import { GroupHeader } from './GroupHeader.tsx';
import { GroupMentionSheet } from './GroupMentionSheet.tsx';
import { findWorldLog, WorldLog } from './WorldLog.tsx';

/** A conversation of several people and characters. */
export function GroupChatPage(group: GroupConversation) {
  const { conversationId, groupName, memberCount, readonlyNotice, agentName } = group;
  const { memberNameMap, memberAvatarEntries } = group;
  const currentUserId = useStore(AuthStore, ({ user }) => user?.id);
  const navigation = useStackNavigation();
  const [notice, showNotice] = usePageNotice(2200, 'group-chat-action-toast');
  const [isOptionsOpen, setIsOptionsOpen] = useState(false);

  useConversationEntry(conversationId);
  const history = useConversationHistory(conversationId);
  const handleSendError = useSendErrors(conversationId, showNotice);
  const actions = useConversationActions(conversationId);
  const { data: { settings } = {} } = useQuery(conversationMemberSettingsQuery(conversationId));
  const worldLog = useFromMessages(conversationId, findWorldLog);

  const noteVisit = useEffectEvent(() => trackEvent('group_chat_opened', { conversationId, memberCount }));
  useEffect(() => noteVisit(), []);
  useEffect(() => trackEvent('chat_search_opened'), []);

  const openSender = (message: ChatMessage) => {
    const sender = resolveMessageSender(message, memberAvatarEntries);
    if (sender) navigation.push(senderProfilePath(sender, { currentUserId }));
  };
  const speakerOf = ({ role, senderName, senderId = '' }: ChatMessage) =>
    senderName || memberNameMap.get(senderId) || (role === 'user' ? '我' : agentName) || '角色';

  return (
    <ChatFrame
      conversationId={conversationId}
      isLoaded={history.isLoaded}
      background={settings}
      header={<GroupHeader group={group} onOpenOptions={() => setIsOptionsOpen(true)} />}
      footer={
        readonlyNotice ? (
          <ChatNotice message={readonlyNotice} testId="group-chat-readonly-card" />
        ) : (
          <ChatDock
            conversationId={conversationId}
            agentName={groupName}
            attachments="images"
            renderMentionSheet={(sheet) => <GroupMentionSheet {...sheet} members={memberAvatarEntries} />}
            onSendError={handleSendError}
            testIdPrefix="group-chat"
          />
        )
      }
    >
      {worldLog && <WorldLog message={worldLog} />}
      <ConversationMessages
        mode="group"
        conversationId={conversationId}
        history={history}
        omittedMessageId={worldLog?.id}
        focusedMessageId={actions.focusedMessageId}
        agentName={agentName}
        agentAvatar={group.agentAvatar}
        memberNameMap={memberNameMap}
        memberAvatarMap={group.memberAvatarMap}
        onSenderClick={openSender}
        speakerOf={speakerOf}
        onSendError={handleSendError}
        onNotice={showNotice}
      />
      <GroupChatOptions
        group={group}
        actions={actions}
        isOpen={isOptionsOpen}
        onClose={() => setIsOptionsOpen(false)}
        onNotice={showNotice}
      />
      {notice}
    </ChatFrame>
  );
}
