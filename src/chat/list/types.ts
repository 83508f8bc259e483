import type { AvatarVariants } from '#core/media/types.ts';
import type { ChatMessage } from '#core/messages/types.ts';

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
