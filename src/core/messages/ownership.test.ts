import { expect, test } from 'vitest';
import { buildGroupMemberKeySet, isExistingGroupMember } from './groupMembers.ts';
import { getConversationOwnerLabel, getMemberOwnerLabel } from './ownerLabels.ts';

test('a label tells whose character has the name of an own one', () => {
  const character = { id: 'x', name: 'Mei', ownerUserId: 'other', ownerNickname: 'Kojo' };
  const context = { currentUserId: 'me', ownedCharacterNames: new Set(['Mei']) };
  const label = (change: object, type: 'private' | 'group' = 'private') =>
    getConversationOwnerLabel({ type, character: { ...character, ...change } }, context);
  expect(label({})).toBe('@Kojo 的角色');
  expect(label({ ownerNickname: '' })).toBe('他人的角色');
  expect([label({ ownerUserId: 'me' }), label({ name: 'Xu' }), label({}, 'group')]).toEqual([null, null, null]);
  expect(getConversationOwnerLabel({ type: 'private', character })).toBeNull();
});

test.each([
  [{ isAgent: true, ownerUserId: 'me', currentUserId: 'me', ownerName: 'I' }, '我的角色'],
  [{ isAgent: true, ownerName: 'Kojo' }, '@Kojo 的角色'],
  [{ isAgent: true }, '角色'],
  [{ isAgent: false, ownerName: 'Kojo' }, null],
])('the member %o is labelled %s', (member, label) => {
  expect(getMemberOwnerLabel(member)).toBe(label);
});

test('members of a group are known by any of their ids', () => {
  const keys = buildGroupMemberKeySet([
    { id: '1', name: 'Mei', principalKind: 'agent', principalId: 'a', legacyCharacterId: 'c' },
    { id: '2', name: 'Kojo', principalKind: 'user', principalId: 'u' },
  ]);
  expect(
    [{ characterId: 'c' }, { agentId: 'a' }, { peerUserId: 'u' }].map((one) => isExistingGroupMember(one, keys)),
  ).toEqual([true, true, true]);
  expect([{}, { agentId: 'u' }].map((one) => isExistingGroupMember(one, keys))).toEqual([false, false]);
});
