import { useMutation, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useStore } from 'zustand';
import { endFriendshipMutation } from '#conversations/friendshipQueries.ts';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';
import { ConversationOptions } from '#conversations/options/ConversationOptions.tsx';
import { NewSessionDialog } from '#conversations/sessions/NewSessionDialog.tsx';
import type { SessionMode } from '#conversations/sessions/sessionModes.ts';
import { resetMemoryMutation, resetSessionMutation } from '#conversations/sessions/sessionQueries.ts';
import { useOpenConversation } from '#conversations/useOpenConversation.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { characterProfilePath, paths, senderProfilePath } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { conversationSettingsQuery, replyOutputModeMutation } from './conversationQueries.ts';
import type { useConversationActions } from './useConversationActions.ts';

const questions = {
  session: {
    title: '重置当前会话？',
    description: '这会清空当前聊天历史，并让角色重新发送开场白。角色记忆会保留。',
    confirmLabel: '重置会话',
    busyLabel: '重置中...',
    confirmVariant: 'destructive',
    confirmTestId: 'chat-reset-session-confirm-btn',
    cancelTestId: 'chat-reset-cancel-btn',
  },
  memory: {
    title: '重置当前记忆？',
    description: '这会清空当前角色对你的长期记忆和当前会话记忆，聊天记录会保留。此操作无法撤销。',
    confirmLabel: '重置记忆',
    busyLabel: '重置中...',
    confirmVariant: 'destructive',
    confirmTestId: 'chat-reset-memory-confirm-btn',
    cancelTestId: 'chat-reset-cancel-btn',
  },
  friend: {
    title: '确认删除好友？',
    description: '删除后，对方会从通讯录移除，但你们已有的聊天记录会继续保留在消息列表。',
    confirmLabel: '删除好友',
    busyLabel: '删除中...',
    confirmVariant: 'destructive',
    confirmTestId: 'chat-delete-friend-confirm-btn',
    cancelTestId: 'chat-delete-friend-cancel-btn',
  },
} as const;

interface ChatOptionsProps {
  conversation: PrivateConversation;
  actions: ReturnType<typeof useConversationActions>;
  isOpen: boolean;
  onClose: () => void;
  /** The conversation begins anew: no answer is to be waited for any more. */
  onReset: () => void;
  /** Shows a short message. */
  onNotice: (message: string) => void;
}

/** The options of a conversation with a character or a person, and the questions and forms that they lead to. */
export const ChatOptions = mountOnOpen(function ChatOptions({
  conversation,
  onReset,
  onNotice,
  ...panel
}: ChatOptionsProps) {
  const { conversationId, agentName, characterId, characterAgentId, peerUserId } = conversation;
  const isOwnCharacter = useStore(AuthStore, ({ user }) => user?.id === conversation.ownerUserId);
  const navigation = useStackNavigation();
  const openConversation = useOpenConversation();
  const settings = useQuery(conversationSettingsQuery(conversationId));
  const replyOutputMode = useMutation(replyOutputModeMutation(conversationId));
  const [newSession, setNewSession] = useState<SessionMode | null>(null);

  const resetSession = useMutation(resetSessionMutation);
  const resetMemory = useMutation(resetMemoryMutation);
  const endFriendship = useMutation(endFriendshipMutation);
  const [asked, setAsked] = useState<keyof typeof questions | null>(null);
  const stopAsking = () => setAsked(null);

  const leadTo = (path: string) => () => navigation.push(path);
  const forCharacter = characterId && {
    onModeSelect: setNewSession,
    onHistoryClick: leadTo(paths.sessionHistory(conversationId)),
    onOpenDetail: leadTo(characterProfilePath(characterId)),
    // Others can change their own view of a character, once they have added it.
    onEditCharacter:
      isOwnCharacter || conversation.canDeleteFriend ? leadTo(paths.editCharacter(characterId)) : undefined,
    onReplyOutputModeChange: replyOutputMode.mutate,
    onRetry: settings.isLoadingError ? () => void settings.refetch() : undefined,
    onResetSession: () => setAsked('session'),
    onResetMemory: () => setAsked('memory'),
  };
  const forPerson = !characterId &&
    peerUserId && {
      onOpenDetail: leadTo(senderProfilePath({ kind: 'user', id: peerUserId })),
      detailEntryTitle: '个人资料',
      detailEntryTestId: 'chat-options-user-detail',
    };

  return (
    <>
      <ConversationOptions
        {...panel}
        {...forCharacter}
        {...forPerson}
        conversationId={conversationId}
        title={agentName}
        agentName={agentName}
        onNotice={onNotice}
        isConversationMuted={conversation.initialMuted}
        replyOutputMode={settings.data?.settings.replyOutputMode}
        replyVoiceAvailable={settings.data?.settings.replyVoiceAvailable}
        isReplyOutputModeUpdating={replyOutputMode.isPending}
        isResettingSession={resetSession.isPending}
        isResettingMemory={resetMemory.isPending}
        isDeletingFriend={endFriendship.isPending}
        onOpenPromptModes={characterAgentId ? leadTo(paths.promptModes(characterAgentId)) : undefined}
        onSetBackground={leadTo(paths.chatBackground(conversationId))}
        onDeleteFriend={conversation.canDeleteFriend ? () => setAsked('friend') : undefined}
      />
      <NewSessionDialog
        mode={newSession}
        onClose={() => setNewSession(null)}
        conversationId={conversationId}
        onSessionCreated={(newId) => void openConversation(newId)}
      />
      <ConfirmAction
        {...questions.session}
        mutation={resetSession}
        target={asked === 'session' ? conversationId : null}
        onClose={stopAsking}
        onSuccess={() => {
          onReset();
          onNotice('会话已重置，角色正在重新开场');
        }}
        onError={() => onNotice('重置会话失败，请稍后再试')}
      />
      <ConfirmAction
        {...questions.memory}
        mutation={resetMemory}
        target={asked === 'memory' ? conversationId : null}
        onClose={stopAsking}
        onSuccess={() => onNotice('记忆已重置')}
        onError={() => onNotice('重置记忆失败，请稍后再试')}
      />
      <ConfirmAction
        {...questions.friend}
        mutation={endFriendship}
        target={asked === 'friend' ? { friendshipId: conversation.deleteFriendshipId, peerUserId, characterId } : null}
        onClose={stopAsking}
        onError={() => onNotice('删除好友失败，请稍后再试')}
      />
    </>
  );
});
