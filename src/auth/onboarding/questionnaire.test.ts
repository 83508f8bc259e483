import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import { loadOnboardingFormDraft } from './formDraft.ts';
import { createQuestionnaire } from './questionnaire.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  localStorage.clear();
});

it('sends quick choices once, and hands in only when that save and a picture have arrived', async () => {
  const waiting: (() => void)[] = [];
  const backend = stubBackend(() => new Promise((answer) => waiting.push(() => answer(204))));
  const sent = () => backend.sent.map(({ body }) => body);
  const form = createQuestionnaire('authenticated', 'u');

  form.change({ interests: ['游戏'] });
  form.change({ interests: ['游戏', '其他'] });
  await vi.advanceTimersByTimeAsync(500);
  const draft = { interestTags: ['游戏', '其他'], commit: false };
  expect(sent()).toEqual([draft]);

  form.changeCard((now) => ({ ...now, avatarUrl: 'blob:a' }));
  const handedIn = form.submit();
  form.changeCard((now) => ({ ...now, avatarUrl: '/files/a' }));
  await vi.advanceTimersByTimeAsync(0);
  expect(sent(), 'the first save is still on its way').toHaveLength(1);

  waiting[0]?.();
  await vi.advanceTimersByTimeAsync(0);
  waiting[1]?.();
  await vi.advanceTimersByTimeAsync(0);
  const whole = { interestTags: ['游戏', '其他'], avatarUrl: '/files/a' };
  expect(sent()).toEqual([draft, { ...whole, commit: false }, { ...whole, commit: true }]);
  expect(loadOnboardingFormDraft('u').interests).toEqual(['游戏', '其他']);

  waiting[2]?.();
  await handedIn;
  await vi.runAllTimersAsync();
  expect(localStorage).toHaveLength(0);
});

it('keeps the answers when they cannot be handed in, without a picture that never arrived', async () => {
  const form = createQuestionnaire('authenticated', 'u');
  stubBackend(() => 503);
  form.change({ characterTypes: ['高冷'] });
  await expect(form.submit()).rejects.toThrow();
  form.changeCard((now) => ({ ...now, displayName: '小满', avatarUrl: 'blob:a' }));
  form.flush();
  expect(loadOnboardingFormDraft('u')).toMatchObject({
    identity: { displayName: '小满', avatarUrl: null },
    characterTypes: ['高冷'],
  });
  expect(loadOnboardingFormDraft('another')).toMatchObject({ characterTypes: [] });
});

it('does not wait for good where the service never answers a save or a picture', async () => {
  const backend = stubBackend(({ body }) => ((body as { commit: boolean }).commit ? 204 : new Promise(() => {})));
  const form = createQuestionnaire('authenticated', 'u');
  form.change({ interests: ['游戏'] });
  form.flush();
  form.changeCard((now) => ({ ...now, avatarUrl: 'blob:a' }));
  const handedIn = form.submit();
  await vi.advanceTimersByTimeAsync(10_000);
  await handedIn;
  expect(backend.sent.at(-1)?.body).toEqual({ interestTags: ['游戏'], commit: true });
});
