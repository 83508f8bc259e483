import { memo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { AvatarVariants } from '#core/media/types.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { MessageActions, type MenuTarget } from './MessageActions.tsx';
import { MessageScroller } from './MessageScroller.tsx';
import type { NamedRows } from './useMessageRows.ts';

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

/** The rows are drawn apart from what is done with them: while a reply streams in, only they are. */
function Messages({ conversationId, ...props }: ChatMessageListProps & { conversationId: string }) {
  const testIdPrefix = props.mode === 'group' ? 'group-chat' : 'chat';
  const shownRef = useRef<NamedRows>({ rows: [], keys: [] });
  const [menu, setMenu] = useState<MenuTarget | null>(null);
  const [selection, setSelection] = useState<readonly string[] | null>(null);
  return (
    <div className={mergeClassNames('relative min-h-0 flex-1', props.className)}>
      <MessageScroller
        {...props}
        conversationId={conversationId}
        testIdPrefix={testIdPrefix}
        shownRef={shownRef}
        onMenuOpen={setMenu}
        selection={selection}
        onSelectionChange={setSelection}
      />
      <MessageActions
        list={props}
        testIdPrefix={testIdPrefix}
        shownRef={shownRef}
        menu={menu}
        onMenuClose={() => setMenu(null)}
        selection={selection}
        onSelectionChange={setSelection}
      />
    </div>
  );
}
