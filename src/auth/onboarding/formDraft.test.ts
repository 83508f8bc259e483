import { expect, it } from 'vitest';
import { parseOnboardingFormDraft } from './formDraft.ts';
import { toProfilePatch } from './profilePatch.ts';

const blank = {
  step: 0,
  identity: { displayName: '', avatarUrl: null, themeIndex: 10 },
  personalInfo: { gender: null, ageRange: null },
  interests: [],
  characterTypes: [],
};

it.each([
  [null, {}],
  ['{"step":', {}],
  ['[3]', {}],
  ['{"step":"2","identity":"x","interests":"游戏"}', {}],
  ['{"step":-2}', { step: 0 }],
  ['{"step":7.9,"interests":["游戏","钓鱼","游戏"]}', { step: 3, interests: ['游戏'] }],
  [
    '{"personalInfo":{"gender":"robot","ageRange":"20-22"},"identity":{"displayName":"小满","themeIndex":99}}',
    {
      personalInfo: { gender: null, ageRange: '20-22' },
      identity: { displayName: '小满', avatarUrl: null, themeIndex: 99 },
    },
  ],
])('keeps what is valid of %s', (stored, kept) =>
  expect(parseOnboardingFormDraft(stored)).toEqual({ ...blank, ...kept }),
);

it('sends only what has been answered', () => {
  expect(toProfilePatch({ ...blank, identity: { ...blank.identity, displayName: '  ' } })).toEqual({});
  expect(
    toProfilePatch({
      step: 3,
      identity: { displayName: ' 小满 ', avatarUrl: '/files/a', themeIndex: 0 },
      personalInfo: { gender: 'female', ageRange: '23-25' },
      interests: ['游戏', '日常陪伴'],
      characterTypes: ['高冷', '腹黑'],
    }),
  ).toEqual({
    nickname: '小满',
    avatarUrl: '/files/a',
    gender: 'female',
    birthYear: new Date().getFullYear() - 24,
    interests: ['游戏', '日常陪伴', '角色气质:高冷', '角色气质:腹黑'],
  });
});
