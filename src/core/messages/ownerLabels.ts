import type { Conversation, ConversationCharacter } from './types.ts';

interface OwnerLabelContext {
  currentUserId?: string | null;
  /** The names of the user's own characters. */
  ownedCharacterNames?: ReadonlySet<string>;
}

const ownedBy = (name: string) => `@${name} 的角色`;

export const getMyCharacterLabel = (): string => '我的角色';

/** Tells another user's character from the user's own one of the same name. */
export function getCharacterOwnerLabel(
  character: ConversationCharacter | null | undefined,
  { currentUserId, ownedCharacterNames }: OwnerLabelContext = {},
): string | null {
  if (!character?.ownerUserId || character.ownerUserId === currentUserId) return null;
  if (!ownedCharacterNames?.has(character.name)) return null;
  return character.ownerNickname ? ownedBy(character.ownerNickname) : '他人的角色';
}

export const getConversationOwnerLabel = (
  { type, character }: Pick<Conversation, 'type' | 'character'>,
  context?: OwnerLabelContext,
): string | null => (type === 'group' ? null : getCharacterOwnerLabel(character, context));

interface MemberOwner {
  isAgent: boolean;
  ownerUserId?: string | null;
  currentUserId?: string | null;
  ownerName?: string | null;
}

export function getMemberOwnerLabel({ isAgent, ownerUserId, currentUserId, ownerName }: MemberOwner): string | null {
  if (!isAgent) return null;
  if (ownerUserId && ownerUserId === currentUserId) return getMyCharacterLabel();
  return ownerName ? ownedBy(ownerName) : '角色';
}
