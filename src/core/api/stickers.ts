import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, nonEmptyText, type Loose, optionalFlag, optionalText, readList, text } from '#core/lib/read.ts';
import type { Sticker, StickerPack } from '#core/messages/types.ts';

function readSticker(raw: Loose): Sticker | undefined {
  const id = nonEmptyText(raw.id);
  const fileUrl = nonEmptyText(raw.fileUrl);
  return id && fileUrl ? { id, fileUrl, description: optionalText(raw.description) } : undefined;
}

function readPack(raw: Loose): StickerPack | undefined {
  const packId = nonEmptyText(raw.packId);
  if (!packId) return undefined;
  return {
    packId,
    name: text(raw.name),
    description: optionalText(raw.description),
    coverUrl: optionalText(raw.coverUrl),
    isOfficial: optionalFlag(raw.isOfficial),
  };
}

const readPacks = (answer: unknown) => ({ packs: readList(fieldsOf(answer).packs, readPack) });
const readStickers = (answer: unknown) => ({ stickers: readList(fieldsOf(answer).stickers, readSticker) });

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
