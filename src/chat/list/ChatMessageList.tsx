import { ArrowDown } from 'lucide-react';
import { memo, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { AvatarVariants } from '#core/media/types.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { useLoadedMessages } from '#chat/send/useChatMessages.ts';
import { senderProfilePath } from '#chat/profilePaths.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useMediaQuery } from '#shell/navigation/layoutMode.tsx';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { ignoreFailure, MessageActions, type MenuTarget } from './MessageActions.tsx';
import { MessageAnnouncer } from './MessageAnnouncer.tsx';
import { type RowActions, MessageRowView } from './MessageRowView.tsx';
import { MAX_SELECTED_MESSAGES } from './MessageSelectionBar.tsx';
import { getConversationPresentation, type MessageRow } from './rows.ts';
import { useMessageRows } from './useMessageRows.ts';
import { useMessageScroll } from './useMessageScroll.ts';

export interface ChatMessageListProps {
  /** In a group senders have names, and replies stay whole. Its test ids begin with "group-chat". */
  mode?: 'direct' | 'group';
  /** The conversation to show, if it is not the one on screen. */
  conversationIdOverride?: string | null;
  /** A message that the page shows elsewhere. */
  omittedMessageId?: string;
  interactionMode?: string | null;
  sessionMode?: string | null;

  agentName?: string;
  agentAvatar?: string | null;
  agentAvatarVariants?: AvatarVariants | null;
  /** Whose page a picture leads to when the message itself names nobody. */
  characterId?: string;
  peerUserId?: string | null;
  /** Names and pictures of a group's members, by each id that a message may name. */
  memberNameMap?: ReadonlyMap<string, string>;
  memberAvatarMap?: ReadonlyMap<string, string | null>;
  /** Instead of opening the sender's page. */
  onSenderClick?: (message: ChatMessage) => void;

  /** Messages are still coming in from the device or the service, at any place. */
  isHistoryHydrating?: boolean;
  hasMore?: boolean;
  isLoadingOlder?: boolean;
  onLoadOlder?: () => unknown;
  focusedMessageId?: string | null;

  /** What can be done with messages: each entry appears when its function is given. */
  onRetryFailedMessage?: (localMessageId: string) => void;
  onRecallMessage?: (messageId: string) => unknown;
  onDeleteMessage?: (messageId: string) => unknown;
  onContextDeleteMessages?: (messageIds: string[], options: { regenerate: boolean }) => unknown;
  onShareMessages?: (messages: ChatMessage[]) => unknown;
  isRecallingMessage?: boolean;
  isDeletingMessage?: boolean;
  isContextDeletingMessages?: boolean;
  onVoiceNotPersonalized?: () => void;
  className?: string;
}

/** The messages of one conversation, wherever it is read. It shows what is cached and fetches nothing itself. */
export const ChatMessageList = memo(function ChatMessageList(props: ChatMessageListProps) {
  const current = useStore(ChatRuntimeStore, (state) => state.conversationId);
  const conversationId = props.conversationIdOverride ?? current ?? 'pending';
  return <Messages key={conversationId} conversationId={conversationId} {...props} />;
});

/** Room for the sign that older messages are coming. */
const TOP_PX = 40;

function Messages({ conversationId, ...props }: ChatMessageListProps & { conversationId: string }) {
  const { mode = 'direct', agentName, hasMore = false, isLoadingOlder = false, isHistoryHydrating = false } = props;
  const { memberNameMap, memberAvatarMap, characterId, peerUserId, focusedMessageId, onSenderClick } = props;
  const testIdPrefix = mode === 'group' ? 'group-chat' : 'chat';
  const user = useStore(AuthStore, (state) => state.user);
  const navigation = useStackNavigation();
  const [menu, setMenu] = useState<MenuTarget | null>(null);
  const [selection, setSelection] = useState<readonly string[] | null>(null);

  const messages = useLoadedMessages(conversationId);
  const presentation = getConversationPresentation(props.interactionMode, props.sessionMode);
  const { rows, keys, keyOf } = useMessageRows(messages, {
    mode,
    splitAgentMessages: mode === 'direct' && presentation.splitAgentMessages,
    omittedMessageId: props.omittedMessageId,
  });
  const isFocused = ({ id, cutFrom }: MessageRow) => (cutFrom?.id ?? id) === focusedMessageId;

  const { box, list, holdRow, unreadCount, jumpToLatest } = useMessageScroll({
    keys,
    newestRole: rows.at(-1)?.role,
    paddingStart: hasMore || isLoadingOlder ? TOP_PX : 0,
    paddingEnd: useMediaQuery('(min-width: 640px)') ? 20 : 16,
    isHistoryHydrating,
    focusedKey: focusedMessageId ? keys[rows.findIndex(isFocused)] : undefined,
    canLoadOlder: hasMore && !isLoadingOlder,
    onLoadOlder() {
      trackEvent('chat_scrolled_to_history', { loadedCount: messages.length });
      ignoreFailure(props.onLoadOlder?.());
    },
  });

  const nameOf = ({ senderName, senderId = '' }: ChatMessage) =>
    mode === 'group' ? senderName || memberNameMap?.get(senderId) || agentName || '角色' : agentName;
  const profileOf = ({ sender }: ChatMessage) => {
    const named = sender && sender.kind !== 'system' ? sender : undefined;
    const character = characterId ? { kind: 'agent', id: characterId } : undefined;
    const target = named ?? character ?? (peerUserId ? { kind: 'user', id: peerUserId } : undefined);
    return target && senderProfilePath(target, { currentUserId: user?.id });
  };

  const actions = useRef({} as RowActions);
  useLayoutEffect(() => {
    actions.current = {
      toggle: (row) => setSelection((selected) => toggleKey(selected ?? [], keyOf(row))),
      openMenu(row, anchor) {
        trackEvent('message_long_pressed', { messageId: row.id });
        setMenu({ key: keyOf(row), anchor });
      },
      openSender(row) {
        const path = profileOf(row);
        if (onSenderClick) onSenderClick(row);
        else if (path) navigation.push(path);
      },
      retry: (localMessageId) => props.onRetryFailedMessage?.(localMessageId),
      noteMissingVoice: () => props.onVoiceNotPersonalized?.(),
    };
  });

  return (
    <div className={mergeClassNames('relative min-h-0 flex-1', props.className)}>
      <div
        ref={box}
        role="log"
        aria-live="off"
        data-testid={`${testIdPrefix}-msg-list`}
        className="flex size-full flex-col overflow-x-hidden overflow-y-auto overscroll-contain [overflow-anchor:none]"
      >
        {/* A short conversation stands at the foot of the page. */}
        <div ref={list.containerRef} className="relative mt-auto shrink-0">
          {isLoadingOlder && <Spinner size={20} className="text-muted absolute inset-x-0 top-2.5 mx-auto" />}
          {list.getVirtualItems().map(({ index, key }) => {
            const row = rows[index];
            if (!row) return null;
            return (
              <div
                key={key}
                ref={list.measureElement}
                data-index={index}
                data-message-id={row.id}
                onFocus={() => holdRow(key)}
                onBlur={() => holdRow(undefined)}
                className="absolute inset-x-0 top-0"
              >
                <MessageRowView
                  row={row}
                  mode={mode}
                  presentation={presentation}
                  agentName={nameOf(row)}
                  avatar={memberAvatarMap?.get(row.senderId ?? '') ?? props.agentAvatar}
                  avatarVariants={mode === 'group' ? undefined : props.agentAvatarVariants}
                  userAvatar={user?.avatarUrl}
                  userAvatarVariants={user?.avatarVariants}
                  hasMenu={Boolean(props.onRecallMessage ?? props.onDeleteMessage ?? props.onShareMessages)}
                  hasProfile={Boolean(onSenderClick ?? profileOf(row))}
                  isFocused={isFocused(row)}
                  isSelecting={selection !== null}
                  isSelected={selection?.includes(key) ?? false}
                  actions={actions}
                />
              </div>
            );
          })}
        </div>
      </div>
      {unreadCount > 0 && (
        <button
          type="button"
          data-testid={`${testIdPrefix}-scroll-to-latest`}
          onClick={jumpToLatest}
          className="bg-floating text-2sm absolute right-4 bottom-4 z-30 flex h-9 items-center gap-1.5 rounded-full border px-3.5 font-medium shadow-md transition active:scale-95"
        >
          <ArrowDown size={16} />
          {unreadCount} 条新消息
        </button>
      )}
      <MessageAnnouncer messages={messages} keyOf={keyOf} nameOf={nameOf} isHistoryHydrating={isHistoryHydrating} />
      <MessageActions
        rows={rows}
        keys={keys}
        list={props}
        testIdPrefix={testIdPrefix}
        menu={menu}
        onMenuClose={() => setMenu(null)}
        selection={selection}
        onSelectionChange={setSelection}
      />
    </div>
  );
}

function toggleKey(keys: readonly string[], key: string): readonly string[] {
  if (keys.includes(key)) return keys.filter((other) => other !== key);
  return keys.length < MAX_SELECTED_MESSAGES ? [...keys, key] : keys;
}
