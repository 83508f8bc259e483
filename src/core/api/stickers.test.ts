import { afterEach, expect, it, vi } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import { fetchFavoriteStickers, fetchStickerPacks } from './stickers.ts';

afterEach(() => void vi.unstubAllGlobals());

it('drops the stickers that cannot be shown, and takes a missing list for an empty one', async () => {
  stubBackend(() => ({
    packs: null,
    stickers: [null, { id: 's1' }, { id: 's2', fileUrl: '/2.png', description: {} }],
  }));
  expect(await fetchStickerPacks()).toEqual({ packs: [] });
  expect(await fetchFavoriteStickers()).toEqual({ stickers: [{ id: 's2', fileUrl: '/2.png' }] });
});
