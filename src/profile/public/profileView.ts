import type { Agent } from '#core/api/agents.ts';
import {
  fieldsOf,
  nonEmptyText,
  isRecord,
  type Loose,
  oneOf,
  optionalFlag,
  text,
  textOrNull,
  texts,
} from '#core/lib/read.ts';
import { inField, numberOrZero, optionalRecord, shape } from '#core/lib/shape.ts';
import { type CharacterPictures, readCharacterPictures } from '#core/media/characterDraft.ts';
import { readAvatar } from '#core/media/readAvatar.ts';

export type ProfileKind = 'character' | 'user';

const userStatuses = ['self', 'friend', 'stranger', 'outgoing_pending', 'incoming_pending'] as const;
const characterStatuses = ['friend', 'stranger', 'template'] as const;

export type ProfileRelation =
  | { kind: 'user'; status: (typeof userStatuses)[number] }
  | { kind: 'character'; status: (typeof characterStatuses)[number]; canEdit: boolean };

export interface ProfileMeta {
  gender: string | null;
  worldId: string | null;
  worldName: string | null;
  ownerId: string | null;
  ownerName: string | null;
  /** Null when it is not to be shown. */
  isOnline: boolean | null;
}

/** A user or a character, as the viewer may see them. */
export interface ProfileView {
  kind: ProfileKind;
  source: 'legacy-character' | 'agent' | 'user';
  id: string;
  name: string;
  hero: CharacterPictures;
  meta: ProfileMeta;
  relation: ProfileRelation;
  setting: ReturnType<typeof readSetting> | null;
  characterRelationship: Loose | null;
  userPublic: ReturnType<typeof readUserPublic> | null;
  isFollowed: boolean;
}

const noImages = readCharacterPictures({});
const noMeta: ProfileMeta = {
  gender: null,
  worldId: null,
  worldName: null,
  ownerId: null,
  ownerName: null,
  isOnline: null,
};

const readSetting = shape({
  settingPrompt: textOrNull,
  relationshipPrompt: textOrNull,
  speechStyleGuide: textOrNull,
  forbiddenBehaviors: textOrNull,
});

const readAssets = shape({ createdRoleCount: numberOrZero, adoptedRoleCount: numberOrZero, fanCount: numberOrZero });
export const readCreatorAssets = inField('creatorAssets', readAssets);

const readUserPublic = shape({
  profilePersona: textOrNull,
  interestTags: texts,
  followerCount: numberOrZero,
  momentCount: numberOrZero,
  creatorAssets: readAssets,
  lastActiveAt: textOrNull,
});

const isBefriended = ({ friendshipStatus }: Loose) => friendshipStatus === 'friend' || friendshipStatus === 'self';

function characterRelationFromProfile(character: Loose): ProfileRelation {
  const { relation } = character;
  if (isRecord(relation)) {
    const status = oneOf(characterStatuses, relation.status, 'stranger');
    return { kind: 'character', status, canEdit: relation.canEdit === true };
  }
  const status = isBefriended(character) ? 'friend' : 'stranger';
  return { kind: 'character', status, canEdit: character.isOwner === true };
}

function userRelationFromProfile(user: Loose): ProfileRelation {
  if (user.isSelf === true) return { kind: 'user', status: 'self' };
  return { kind: 'user', status: user.friendshipStatus === 'friend' ? 'friend' : 'stranger' };
}

const readUserRelation = ({ status }: Loose): ProfileRelation => ({
  kind: 'user',
  status: oneOf(userStatuses, status, 'stranger'),
});

export function normalizeLegacyCharacterProfile(character: Loose): ProfileView {
  const world = fieldsOf(character.world);
  return {
    kind: 'character',
    source: 'legacy-character',
    id: text(character.id),
    name: text(character.name),
    hero: readCharacterPictures(character),
    meta: {
      ...noMeta,
      gender: nonEmptyText(character.gender),
      worldId: textOrNull(world.id),
      worldName: textOrNull(world.name),
    },
    relation: characterRelationFromProfile(character),
    setting: readSetting(character),
    characterRelationship: isRecord(character.relationship) ? character.relationship : null,
    userPublic: null,
    isFollowed: character.isFollowed === true,
  };
}

export const normalizeAgentProfile = (agent: Agent, isOwner: boolean): ProfileView => ({
  kind: 'character',
  source: 'agent',
  id: agent.id,
  name: agent.displayName,
  hero: { ...noImages, avatarUrl: nonEmptyText(agent.avatarUrl) },
  meta: { ...noMeta, ownerId: agent.ownerUserId },
  relation: { kind: 'character', status: isOwner || isBefriended(agent) ? 'friend' : 'stranger', canEdit: isOwner },
  setting: readSetting({}),
  characterRelationship: null,
  userPublic: null,
  isFollowed: false,
});

export const normalizeUserProfile = (user: Loose, relation: unknown): ProfileView => ({
  kind: 'user',
  source: 'user',
  id: text(user.id),
  name: text(user.nickname),
  hero: { ...noImages, ...readAvatar(user) },
  meta: { ...noMeta, gender: nonEmptyText(user.gender), isOnline: optionalFlag(user.isOnline) ?? null },
  relation: optionalRecord(readUserRelation)(relation) ?? userRelationFromProfile(user),
  setting: null,
  characterRelationship: null,
  userPublic: readUserPublic(user),
  isFollowed: user.isFollowed === true,
});
