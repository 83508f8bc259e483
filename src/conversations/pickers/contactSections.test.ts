/*
 * Checks how conversations turn into picker sections, how those are searched, and how chosen
 * contacts are sorted into ids by kind.
 */
import { expect, test } from 'vitest';
import type { Conversation } from '#core/messages/types.ts';
import type { OwnedAgent } from '#shell/ownUser.ts';
import { buildContactPickerSections, idsOfContacts, searchSections } from './contactSections.ts';

const withCharacter = (id: string, name: string) =>
  ({ id: `with-${id}`, type: 'private', name, character: { id, name } }) as Conversation;
/**
 * The second 温伯钧 has the same character id and must be dropped, and the group offers nobody to
 * choose.
 */
const conversations = [
  { id: 'with-pei', type: 'private', name: '老裴', peerUser: { id: 'pei' } } as Conversation,
  withCharacter('bojun', '温伯钧'),
  withCharacter('bojun', '温伯钧（旧）'),
  withCharacter('kojo', '科乔'),
  { id: 'group', type: 'group', name: '三缺一' } as Conversation,
];
const ownCharacters = [{ id: 'kojo', agentId: 'kojo', name: '科乔' }] as OwnedAgent[];
const keys = (sections: ReturnType<typeof buildContactPickerSections>) =>
  sections.map(({ items }) => items.map(({ selectionKey }) => selectionKey));

test('people, characters and own characters are offered once each; the search finds names and kinds', () => {
  const sections = buildContactPickerSections(conversations, { ownCharacters });
  expect(keys(sections)).toEqual([['peer-user:pei'], ['friend-character:bojun'], ['my-character:kojo']]);
  // The query is trimmed and lowercased to "ai", which matches the second line "AI好友" and no name.
  expect(keys(searchSections(sections, ' ai'))).toEqual([['friend-character:bojun']]);
  expect(keys(searchSections(sections, '科'))).toEqual([['my-character:kojo']]);
  // The own character has no `legacyCharacterId`, so it appears under `agentIds` alone.
  expect(idsOfContacts(sections.flatMap(({ items }) => items).toReversed())).toEqual({
    userIds: ['pei'],
    characterIds: ['bojun'],
    agentIds: ['kojo'],
  });
});

test('a character cannot be shared with itself', () => {
  // Without `ownCharacters`, 科乔 stays in the second section, among the friends' characters.
  const [, characters] = buildContactPickerSections(conversations, { sharedCharacter: { id: 'kojo', name: '科乔' } });
  expect(characters?.items.map(({ label, disabledReason }) => [label, disabledReason])).toEqual([
    ['温伯钧', undefined],
    ['科乔', '无法将 科乔 分享给自己'],
  ]);
});
