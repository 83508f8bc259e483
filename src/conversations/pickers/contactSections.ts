import type { AvatarVariants } from '#core/media/types.ts';
import { getMyCharacterLabel } from '#core/messages/ownerLabels.ts';
import type { Conversation } from '#core/messages/types.ts';
import type { Dictionary } from '#shell/i18n/useI18n.ts';
import type { OwnedAgent } from '#shell/ownUser.ts';

/** Somebody who can be chosen in a picker. */
export interface PickerItem {
  selectionKey: string;
  label: string;
  /** The line under the name. The search finds it, too, unless it goes by name only. */
  sublabel: string;
  /** Stands beside the name. */
  entityLabel?: string;
  avatarUrl?: string | null;
  avatarVariants?: AvatarVariants | null;
  /** Chosen long ago: shown with a tick that cannot be taken away. */
  isTaken?: boolean;
  /** Why this one cannot be chosen; stands in place of the second line. */
  disabledReason?: string;
}

export interface ContactPickerSection<Item extends PickerItem = PickerItem> {
  id: string;
  title?: string;
  items: readonly Item[];
}

export interface ContactPickerItem extends PickerItem {
  /** What the service knows the contact by; one of the user's own characters can have both ids. */
  peerUserId?: string;
  characterId?: string;
  agentId?: string;
}

const chineseTexts = {
  peer_users_section: '真人好友',
  friend_characters_section: 'AI好友',
  my_characters_section: '我的角色',
  peer_user_sublabel: '真人好友',
  friend_character_sublabel: 'AI好友',
  my_character_sublabel: '我的角色',
  user_entity_label: '用户',
  character_entity_label: '角色',
} satisfies Partial<Dictionary['chat']>;

interface ContactOptions {
  texts?: typeof chineseTexts;
  /** They get a section of their own instead of a place among the characters. */
  ownCharacters?: readonly OwnedAgent[];
  /** The character that is being shared, which cannot get itself. */
  sharedCharacter?: { id: string; name: string };
}

/** The people and characters that the user talks with, and the user's own characters. */
export function buildContactPickerSections(
  conversations: readonly Conversation[],
  { texts = chineseTexts, ownCharacters = [], sharedCharacter }: ContactOptions = {},
): ContactPickerSection<ContactPickerItem>[] {
  const people: ContactPickerItem[] = [];
  // Several conversations can be with one character.
  const characters = new Map<string, ContactPickerItem>();
  const ownIds = new Set(ownCharacters.map(({ id }) => id));

  for (const { type, name: label, avatar, avatarVariants, peerUser, character } of conversations) {
    if (type !== 'private') continue;
    if (peerUser) {
      people.push({
        selectionKey: `peer-user:${peerUser.id}`,
        label,
        sublabel: texts.peer_user_sublabel,
        entityLabel: texts.user_entity_label,
        avatarUrl: avatar,
        avatarVariants,
        peerUserId: peerUser.id,
      });
    }
    if (character && !ownIds.has(character.id) && !characters.has(character.id)) {
      const isShared = character.id === sharedCharacter?.id;
      characters.set(character.id, {
        selectionKey: `friend-character:${character.id}`,
        label,
        sublabel: isShared ? '当前分享的角色' : texts.friend_character_sublabel,
        entityLabel: texts.character_entity_label,
        avatarUrl: character.avatarUrl ?? avatar,
        avatarVariants: character.avatarVariants ?? avatarVariants,
        characterId: character.id,
        disabledReason: isShared ? `无法将 ${sharedCharacter.name} 分享给自己` : undefined,
      });
    }
  }

  const own = ownCharacters.map(({ id, agentId, legacyCharacterId, name, avatarUrl, avatarVariants }) => ({
    selectionKey: `my-character:${id}`,
    label: name,
    sublabel: texts.my_character_sublabel,
    entityLabel: getMyCharacterLabel(),
    avatarUrl,
    avatarVariants,
    characterId: legacyCharacterId ?? undefined,
    agentId: agentId || id,
  }));
  return [
    { id: 'peer-users', title: texts.peer_users_section, items: people },
    { id: 'friend-characters', title: texts.friend_characters_section, items: [...characters.values()] },
    { id: 'my-characters', title: texts.my_characters_section, items: own },
  ];
}

/** The sections that hold what was searched for, without the others. */
export function searchSections<Item extends PickerItem>(
  sections: readonly ContactPickerSection<Item>[],
  search: string,
  { byNameOnly = false } = {},
): ContactPickerSection<Item>[] {
  const query = search.trim().toLowerCase();
  const isFound = ({ label, sublabel }: Item) =>
    label.toLowerCase().includes(query) || (!byNameOnly && sublabel.toLowerCase().includes(query));
  return sections
    .map((section) => ({ ...section, items: section.items.filter(isFound) }))
    .filter(({ items }) => items.length > 0);
}

/** The ids of the chosen, by kind, as a group takes them. */
export const idsOfContacts = (contacts: readonly ContactPickerItem[]) => ({
  userIds: contacts.flatMap(({ peerUserId }) => peerUserId ?? []),
  characterIds: contacts.flatMap(({ characterId }) => characterId ?? []),
  agentIds: contacts.flatMap(({ agentId }) => agentId ?? []),
});
