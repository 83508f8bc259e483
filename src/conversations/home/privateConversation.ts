import type { AvatarVariants } from '#core/media/types.ts';
import type { Conversation, ConversationCharacter, UnavailableReason, WechatThread } from '#core/messages/types.ts';

/** One conversation with a character, or with a person. */
export interface PrivateConversation {
  conversationId: string;
  characterId?: string;
  characterAgentId?: string;
  /** Who has made the character. */
  ownerUserId?: string;
  agentName: string;
  agentAvatar: string | null;
  agentAvatarVariants: AvatarVariants | null;
  peerUserId?: string;
  peerFriendshipStatus?: string;
  deleteFriendshipId?: string;
  canDeleteFriend: boolean;
  wechatConnected: boolean;
  desktopPresence?: ConversationCharacter['desktopPresence'];
  presenceStatus: string;
  initialMuted: boolean;
  sessionMode?: string;
  unavailableReason?: UnavailableReason;
  /** What the two have said in WeChat. */
  wechatThread?: WechatThread | null;
}

/** Like its route, the page takes the conversation's id as `agentId`. */
export type PrivateChatPageProps = Omit<PrivateConversation, 'conversationId'> & { agentId: string };

const friendship = ({ peerUser, character }: Conversation) => {
  const deleteFriendshipId = peerUser?.friendshipId ?? character?.relationship?.id ?? undefined;
  return { deleteFriendshipId, canDeleteFriend: deleteFriendshipId !== undefined };
};

export function buildPrivateChatProps(conversation: Conversation): PrivateChatPageProps {
  const { character, peerUser } = conversation;
  return {
    agentId: conversation.id,
    characterId: character?.id,
    characterAgentId: character?.agentId,
    ownerUserId: character?.ownerUserId,
    agentName: conversation.name,
    agentAvatar: conversation.avatar,
    agentAvatarVariants: conversation.avatarVariants ?? null,
    peerUserId: peerUser?.id,
    peerFriendshipStatus: peerUser?.friendshipStatus,
    ...friendship(conversation),
    wechatConnected: character?.wechatConnected ?? false,
    desktopPresence: character?.desktopPresence,
    presenceStatus: character?.presenceStatus ?? 'offline',
    initialMuted: conversation.muted ?? false,
    sessionMode: conversation.sessionMode,
    // Without a character or person, nobody is left to write to.
    unavailableReason: conversation.unavailableReason ?? (character || peerUser ? undefined : 'deleted'),
    wechatThread: conversation.wechatThread,
  };
}

/** What the contacts need to know of a private conversation. */
export function summarizePrivateConversation(conversation: Conversation) {
  const { character } = conversation;
  const { legacyCharacterId, userCharacterId } = character?.relationship ?? {};
  return {
    primaryAgent: character
      ? { id: character.id, name: character.name, avatarUrl: character.avatarUrl ?? undefined }
      : undefined,
    ...friendship(conversation),
    isLegacyMappedConversation: Boolean(legacyCharacterId) && legacyCharacterId !== userCharacterId,
  };
}
