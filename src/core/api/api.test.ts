import { afterEach, expect, it, vi } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import { getDiscoverableTemplates } from './agents.ts';
import { getCharacterDetail } from './characters.ts';
import { getPublicGroups } from './conversations.ts';
import { resolveToolApproval } from './devices.ts';
import { listNotifications, markAllNotificationsRead } from './notifications.ts';
import { saveOnboardingDraft } from './onboarding.ts';
import { getVoicePresets } from './voice.ts';

afterEach(() => void vi.unstubAllGlobals());

it.each([
  [() => listNotifications({ limit: 20, unreadOnly: false }), 'GET /notifications?limit=20', undefined],
  [
    () => getPublicGroups({ exploreOnly: true, limit: 0, q: '' }),
    'GET /conversations/group/public?limit=0&exploreOnly=true',
    undefined,
  ],
  [
    () => getDiscoverableTemplates({ limit: 50, visibility: 'a,b' }),
    'GET /templates?visibility=a%2Cb&limit=50',
    undefined,
  ],
  [() => markAllNotificationsRead(), 'POST /notifications/read-all', {}],
  [
    () => resolveToolApproval({ id: 't/1', decision: 'reject', resolvedByDeviceId: null }),
    'POST /tool-approvals/t%2F1/resolve',
    { decision: 'reject' },
  ],
  [
    () => saveOnboardingDraft({ nickname: '宁', interests: ['茶'], avatarUrl: null }),
    'POST /onboarding/form',
    { nickname: '宁', interestTags: ['茶'], commit: false },
  ],
])('sends only what is given: %s', async (call, route, body) => {
  const { sent } = stubBackend(() => ({}));
  await call();
  expect(sent).toMatchObject([{ route, body }]);
});

it('reads voices in whatever form they come', async () => {
  stubBackend(() => ({
    voices: [{ voiceId: 'v1', label: '御姐', library: 'odd', tags: ['soft', 1, null], defaultVol: '1' }, 'broken', {}],
    previewProviderConfigured: null,
  }));
  const { previewProviderConfigured, voices } = await getVoicePresets();
  expect([previewProviderConfigured, voices.length]).toEqual([true, 1]);
  expect(voices[0]).toMatchObject({
    ageGroup: 'mature',
    gender: 'neutral',
    library: 'official',
    tags: ['soft'],
    defaultVol: 1,
    sampleText: null,
  });
});

it('lets no wrong type of a character through to the screens', async () => {
  stubBackend(() => ({
    agent: { id: 'c1', name: {}, coverUrl: 7, world: { name: [] }, wechatBinding: { lastErrorMessage: {} } },
  }));
  expect((await getCharacterDetail('c1')).agent).toMatchObject({
    name: '',
    coverUrl: null,
    world: { name: undefined },
    wechatBinding: { lastErrorMessage: null },
  });
});
