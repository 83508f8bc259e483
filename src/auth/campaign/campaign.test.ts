import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sleep } from '#core/lib/async.ts';
import { type AnswerTo, stubBackend } from '#core/testing/backend.ts';
import { buildBirthDayOptions, type Campaign, createCampaign } from './campaign.ts';
import type { MarketingPlaySessionInput } from './playSession.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Keeps what arrives last; each request takes less time than the one before it. */
function slowService(fault: AnswerTo = () => undefined) {
  let saved: MarketingPlaySessionInput | undefined;
  let delay = 2000;
  const { sent, count } = stubBackend(async (request) => {
    await sleep((delay *= 0.7));
    const refusal = await fault(request);
    if (refusal) return refusal;
    if (request.route.startsWith('PATCH')) saved = request.body as MarketingPlaySessionInput;
    return { session: { id: 's1', generatedDraft: request.route.endsWith('/sessions') ? null : {} } };
  });
  return { sent, count, saved: () => saved };
}

const type = ['I', 'N', 'F', 'P'];

const settled = () => vi.advanceTimersByTimeAsync(60_000);

async function playToTheEnd(campaign: Campaign) {
  campaign.goTo('birth');
  campaign.changeBirth({ birthYear: '1998', birthMonth: '3', birthDay: '7', birthHour: 'zi' });
  campaign.goTo('mbti');
  type.forEach((letter, row) => campaign.chooseLetter(row, letter));
  void campaign.generateFortuneResult();
  await settled();
}

test('the companion shown last is the one saved last, in one session', async () => {
  const { sent, count, saved } = slowService();
  const campaign = createCampaign('play');
  await playToTheEnd(campaign);
  expect(campaign.store.getState().screen).toBe('result');
  expect(saved()).toMatchObject({ birthDate: '1998-3-7', birthHour: '子', mbti: 'INFP', soulmateGender: 'male' });

  campaign.startEditing();
  campaign.type('core', '  爱笑 ');
  campaign.saveEdits();
  campaign.switchSoulmateGender('female');
  await vi.advanceTimersByTimeAsync(10);
  campaign.switchSoulmateGender('male');
  campaign.switchSoulmateGender('female');
  campaign.switchSoulmateGender('male');
  await settled();

  expect(saved()?.soulmateProfile).toMatchObject({ gender: '男', core: '爱笑 ' });
  expect(sent.at(-1)).toMatchObject({
    route: 'POST /v1/marketing-play-sessions/s1/refine-character',
    body: { instruction: '用户将天命伴侣性别切换为男性。' },
  });
  expect(count('POST /v1/marketing-plays/play/sessions')).toBe(1);
  expect(campaign.store.getState()).toMatchObject({ isSyncing: false, tip: '' });
});

test('a failed generation leads back at once, with everything chosen', async () => {
  slowService(({ route }) => (route.startsWith('PATCH') ? [409, { message: '活动太火爆' }] : undefined));
  const campaign = createCampaign('play');
  await playToTheEnd(campaign);
  expect(campaign.store.getState()).toMatchObject({ screen: 'mbti', tip: '活动太火爆', mbti: type });

  const { count } = slowService(() => new TypeError('Failed to fetch'));
  void campaign.generateFortuneResult();
  await vi.advanceTimersByTimeAsync(1500);
  expect(campaign.store.getState()).toMatchObject({ screen: 'mbti', tip: '网络好像断了，请稍后再试。' });
  expect(count('POST /v1/marketing-plays/play/sessions'), 'the session goes on').toBe(0);
});

test('a change that did not arrive stays on the screen, and another try saves it', async () => {
  slowService();
  const campaign = createCampaign('play');
  await playToTheEnd(campaign);
  slowService(() => [404, {}]);
  campaign.switchSoulmateGender('female');
  await settled();
  expect(campaign.store.getState()).toMatchObject({ gender: 'female', tip: '性别切换已显示，保存到系统失败。' });

  const { count, saved } = slowService();
  campaign.saveAgain();
  await settled();
  expect(campaign.store.getState().tip).toBe('');
  expect(saved()?.soulmateGender).toBe('female');
  expect(count('POST /v1/marketing-plays/play/sessions'), 'the service had forgotten the old one').toBe(1);
});

test('a month has its days, and a day that it lacks is cleared', () => {
  expect(
    [
      ['2000', ''],
      ['2000', '2'],
      ['2001', '2'],
    ].map(([year = '', month = '']) => buildBirthDayOptions(year, month).length),
  ).toEqual([31, 29, 28]);

  const { store, changeBirth } = createCampaign('play');
  changeBirth({ birthYear: '2000', birthMonth: '2', birthDay: '29' });
  changeBirth({ birthHour: 'zi' });
  expect(store.getState().birthDay).toBe('29');
  changeBirth({ birthYear: '2001' });
  expect(store.getState().birthDay).toBe('');
});
