import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';
import { ConversationOptions } from '#conversations/options/ConversationOptions.tsx';
import { NewSessionDialog } from '#conversations/sessions/NewSessionDialog.tsx';
import type { SessionMode } from '#conversations/sessions/sessionModes.ts';
import { useOpenConversation } from '#conversations/useOpenConversation.ts';
import {
  type ConversationSettings,
  type ReplyOutputMode,
  updateConversationSettings,
} from '#core/api/conversations.ts';
import { optimistic } from '#core/query/optimistic.ts';
import { characterProfilePath, paths, senderProfilePath } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { conversationSettingsQuery } from './conversationQueries.ts';
import { useChatReset } from './useChatReset.ts';
import type { useConversationActions } from './useConversationActions.ts';
import { useFriendship } from './useFriendship.ts';

const questions = {
  session: {
    title: '重置当前会话？',
    description: '这会清空当前聊天历史，并让角色重新发送开场白。角色记忆会保留。',
    confirm: '重置会话',
    busy: '重置中...',
    done: '会话已重置，角色正在重新开场',
    failed: '重置会话失败，请稍后再试',
    confirmTestId: 'chat-reset-session-confirm-btn',
    cancelTestId: 'chat-reset-cancel-btn',
  },
  memory: {
    title: '重置当前记忆？',
    description: '这会清空当前角色对你的长期记忆和当前会话记忆，聊天记录会保留。此操作无法撤销。',
    confirm: '重置记忆',
    busy: '重置中...',
    done: '记忆已重置',
    failed: '重置记忆失败，请稍后再试',
    confirmTestId: 'chat-reset-memory-confirm-btn',
    cancelTestId: 'chat-reset-cancel-btn',
  },
  friend: {
    title: '确认删除好友？',
    description: '删除后，对方会从通讯录移除，但你们已有的聊天记录会继续保留在消息列表。',
    confirm: '删除好友',
    busy: '删除中...',
    done: null,
    failed: '删除好友失败，请稍后再试',
    confirmTestId: 'chat-delete-friend-confirm-btn',
    cancelTestId: 'chat-delete-friend-cancel-btn',
  },
};

interface ChatOptionsProps {
  conversation: PrivateConversation;
  settings?: ConversationSettings['settings'];
  actions: ReturnType<typeof useConversationActions>;
  isOpen: boolean;
  onClose: () => void;
  /** The conversation begins anew: no answer is to be waited for any more. */
  onReset: () => void;
  /** Shows a short message. */
  say: (message: string) => void;
}

/** The options of a conversation with a character or a person, and the questions and forms that they lead to. */
export function ChatOptions({ conversation, settings, onReset, say, ...panel }: ChatOptionsProps) {
  const { conversationId, agentName, characterId, characterAgentId, peerUserId } = conversation;
  const navigation = useStackNavigation();
  const openConversation = useOpenConversation();
  const replyOutputMode = useReplyOutputMode(conversationId);
  const [newSession, setNewSession] = useState<SessionMode | null>(null);

  const { resetSession, resetMemory } = useChatReset(conversationId);
  const { deleteFriend } = useFriendship(conversation);
  const [asked, setAsked] = useState<keyof typeof questions | null>(null);
  const question = questions[asked ?? 'session'];
  const { mutate, isPending } = { session: resetSession, memory: resetMemory, friend: deleteFriend }[
    asked ?? 'session'
  ];
  const confirm = () =>
    mutate(undefined, {
      onSuccess() {
        setAsked(null);
        if (asked === 'session') onReset();
        if (question.done) say(question.done);
      },
      onError: () => say(question.failed),
    });

  const leadTo = (path: string) => () => navigation.push(path);
  const forCharacter = characterId && {
    onModeSelect: setNewSession,
    onHistoryClick: leadTo(paths.sessionHistory(conversationId)),
    onOpenDetail: leadTo(characterProfilePath(characterId)),
    onEditCharacter: leadTo(paths.editCharacter(characterId)),
    onReplyOutputModeChange: replyOutputMode.mutate,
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
        say={say}
        isConversationMuted={conversation.initialMuted}
        replyOutputMode={settings?.replyOutputMode}
        replyVoiceAvailable={settings?.replyVoiceAvailable}
        isReplyOutputModeUpdating={replyOutputMode.isPending}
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
      <ConfirmDialog
        isOpen={asked !== null}
        onClose={() => setAsked(null)}
        onConfirm={confirm}
        title={question.title}
        description={question.description}
        confirmLabel={question.confirm}
        busyLabel={isPending && question.busy}
        cancelLabel="取消"
        confirmVariant="destructive"
        confirmTestId={question.confirmTestId}
        cancelTestId={question.cancelTestId}
      />
    </>
  );
}

/** Changes whether the character writes or speaks; shown at once. */
function useReplyOutputMode(conversationId: string) {
  const client = useQueryClient();
  const { queryKey } = conversationSettingsQuery(conversationId);
  return useMutation({
    mutationFn: (replyOutputMode: ReplyOutputMode) =>
      optimistic<ConversationSettings, ConversationSettings>(
        client,
        queryKey,
        ({ settings }) => ({ settings: { ...settings, replyOutputMode } }),
        () => updateConversationSettings(conversationId, { replyOutputMode }),
      ),
    onSuccess: (answer) => client.setQueryData(queryKey, answer),
    onSettled: () => client.invalidateQueries({ queryKey }),
  });
}
