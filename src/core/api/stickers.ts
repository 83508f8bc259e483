import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import type { Sticker, StickerPack } from '#core/messages/types.ts';

export const fetchStickerPacks = () => api.get<{ packs: StickerPack[] }>('/stickers/packs');
export const fetchStickerStore = () => api.get<{ packs: StickerPack[] }>('/stickers/store');
export const fetchPackStickers = (packId: string) =>
  api.get<{ stickers: Sticker[] }>(apiPath`/stickers/packs/${packId}/stickers`);
export const fetchFavoriteStickers = () => api.get<{ stickers: Sticker[] }>('/stickers/favorites');

export const recordStickerUse = (stickerId: string) => api.post<void>('/stickers/use', { stickerId });
export const addStickerPack = (packId: string) => api.post<void>(apiPath`/stickers/packs/${packId}/add`, {});
export const removeStickerPack = (packId: string) => api.delete<void>(apiPath`/stickers/packs/${packId}`);
export const addFavoriteSticker = (stickerId: string) => api.post<void>('/stickers/favorites', { stickerId });
export const removeFavoriteSticker = (stickerId: string) => api.delete<void>(apiPath`/stickers/favorites/${stickerId}`);
export const moveFavoriteStickerToFront = (stickerId: string) =>
  api.post<void>(apiPath`/stickers/favorites/${stickerId}/move-to-front`, {});
export const collectImageAsSticker = (imageUrl: string) =>
  api.post<unknown>('/stickers/favorites/collect-image', { imageUrl });
