import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { nonEmptyText, type Loose, optionalFlag, optionalText, text } from '#core/lib/read.ts';
import { listOf, shape } from '#core/lib/shape.ts';
import type { Sticker, StickerPack } from '#core/messages/types.ts';

function readSticker(raw: Loose): Sticker | undefined {
  const id = nonEmptyText(raw.id);
  const fileUrl = nonEmptyText(raw.fileUrl);
  return id && fileUrl ? { id, fileUrl, description: optionalText(raw.description) } : undefined;
}

const readPack = shape<StickerPack>({
  packId: text,
  name: text,
  description: optionalText,
  coverUrl: optionalText,
  isOfficial: optionalFlag,
});

const readPacks = shape({ packs: listOf(readPack, 'packId') });
const readStickers = shape({ stickers: listOf(readSticker) });

export const fetchStickerPacks = async () => readPacks(await api.get('/stickers/packs'));
export const fetchStickerStore = async () => readPacks(await api.get('/stickers/store'));
export const fetchPackStickers = async (packId: string) =>
  readStickers(await api.get(apiPath`/stickers/packs/${packId}/stickers`));
export const fetchFavoriteStickers = async () => readStickers(await api.get('/stickers/favorites'));

export const recordStickerUse = (stickerId: string) => api.post<void>('/stickers/use', { stickerId });
export const addStickerPack = (packId: string) => api.post<void>(apiPath`/stickers/packs/${packId}/add`, {});
export const removeStickerPack = (packId: string) => api.delete<void>(apiPath`/stickers/packs/${packId}`);
export const addFavoriteSticker = (stickerId: string) => api.post<void>('/stickers/favorites', { stickerId });
export const removeFavoriteSticker = (stickerId: string) => api.delete<void>(apiPath`/stickers/favorites/${stickerId}`);
export const moveFavoriteStickerToFront = (stickerId: string) =>
  api.post<void>(apiPath`/stickers/favorites/${stickerId}/move-to-front`, {});
export const collectImageAsSticker = (imageUrl: string) =>
  api.post<unknown>('/stickers/favorites/collect-image', { imageUrl });
