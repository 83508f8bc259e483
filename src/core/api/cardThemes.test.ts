import { afterEach, expect, it, vi } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import { getIdentityCardThemes } from './cardThemes.ts';

afterEach(() => void vi.unstubAllGlobals());

it.each([
  [null, undefined],
  [[], []],
  [
    [
      { id: 'bare', colors: null },
      { id: 'navy', colors: { bg: '#012' } },
    ],
    ['navy'],
  ],
])('of the themes %j it offers %j', async (themes, offered) => {
  stubBackend(() => ({ themes }));
  expect((await getIdentityCardThemes()).themes?.map(({ id }) => id)).toEqual(offered);
});
