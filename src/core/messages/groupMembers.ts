import type { GroupMember } from './types.ts';

interface GroupCandidate {
  peerUserId?: string | null;
  agentId?: string | null;
  characterId?: string | null;
}

const keysOf = ({ peerUserId, agentId, characterId }: GroupCandidate): string[] => [
  ...(peerUserId ? [`user:${peerUserId}`] : []),
  ...(agentId ? [`agent:${agentId}`] : []),
  ...(characterId ? [`character:${characterId}`] : []),
];

/** The names under which a group's members can be known: a character has an older and a newer id. */
export const buildGroupMemberKeySet = (members: readonly GroupMember[]): Set<string> =>
  new Set(
    members.flatMap(({ principalKind, principalId, agentId, legacyCharacterId }) => [
      ...(principalKind && principalId ? [`${principalKind}:${principalId}`] : []),
      ...keysOf({ agentId, characterId: legacyCharacterId }),
    ]),
  );

/** Whether somebody who could be added to a group is in it already. */
export const isExistingGroupMember = (candidate: GroupCandidate, memberKeys: ReadonlySet<string>): boolean =>
  keysOf(candidate).some((key) => memberKeys.has(key));
