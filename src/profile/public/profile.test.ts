import { QueryClient } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { AuthStore } from '#core/session/authStore.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { profileQueryOptions } from './profileQueries.ts';
import { buildCharacterSettingRows } from './profileRows.ts';
import { normalizeLegacyCharacterProfile, normalizeUserProfile } from './profileView.ts';

afterEach(() => vi.unstubAllGlobals());

const loadCharacter = () => new QueryClient().fetchQuery(profileQueryOptions('character', 'c1'));

test('a character that is known only as an agent is a friend of its owner', async () => {
  AuthStore.setState({ user: { id: 'me' } });
  const agent = { id: 'c1', displayName: 'Kojo', ownerUserId: 'me' };
  stubBackend(({ route }) => (route === 'GET /agents/c1' ? { agent } : 404));
  expect(await loadCharacter()).toMatchObject({
    source: 'agent',
    name: 'Kojo',
    relation: { status: 'friend', canEdit: true },
  });
});

test('only a 404 leads on to the agent', async () => {
  const backend = stubBackend(() => 500);
  await expect(loadCharacter()).rejects.toMatchObject({ statusCode: 500 });
  expect(backend.count('GET /agents/c1')).toBe(0);
});

test.each([
  [{ friendshipStatus: 'friend' }, ['人设', '行为边界']],
  [{ isOwner: true }, ['人设', '行为边界']],
  [{ friendshipStatus: 'friend', relation: { status: 'template' } }, []],
  [{}, []],
])('the setting of a character with %j has the rows %j', (fields, labels) => {
  const prompts = { settingPrompt: 'a', relationshipPrompt: ' \n', speechStyleGuide: 7, forbiddenBehaviors: 'b' };
  const rows = buildCharacterSettingRows(normalizeLegacyCharacterProfile({ ...prompts, ...fields }));
  expect(rows.map(({ label }) => label)).toEqual(labels);
});

test.each([
  [{ isSelf: true }, undefined, 'self'],
  [{ friendshipStatus: 'friend' }, null, 'friend'],
  [{ friendshipStatus: 'outgoing_pending' }, undefined, 'stranger'],
  [{ friendshipStatus: 'friend' }, { status: 'incoming_pending' }, 'incoming_pending'],
])('a user with %j and the relation %j counts as %s', (user, relation, status) => {
  expect(normalizeUserProfile(user, relation).relation.status).toBe(status);
});
