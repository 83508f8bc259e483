import { fieldsOf, filledText, numberOrNull, text, texts } from '#core/lib/read.ts';
import { amount, flag, listOf, shape } from '#core/lib/shape.ts';

const readPackFields = shape({
  id: text,
  name: text,
  description: text,
  coverUrl: filledText,
  isOfficial: flag,
  isPublic: flag,
  userCount: amount,
});

export function readAdminStickerPack(value: unknown) {
  const { itemCount, _count } = fieldsOf(value);
  return { ...readPackFields(value), itemCount: numberOrNull(itemCount) ?? amount(fieldsOf(_count).items) };
}
export type AdminStickerPack = ReturnType<typeof readAdminStickerPack>;
export type StickerPackInput = Pick<AdminStickerPack, 'name' | 'isOfficial' | 'isPublic'> & { description?: string };

export const readAdminSticker = shape({
  id: text,
  fileUrl: text,
  description: text,
  tags: texts,
  packCount: amount,
  favoriteUserCount: amount,
});
export type AdminSticker = ReturnType<typeof readAdminSticker>;

const ownerFields = { id: text, nickname: text, userHandle: text, phone: text, email: text };
export type StickerOwner = Record<keyof typeof ownerFields, string>;

export const readAdminStickerUser = shape({
  ...ownerFields,
  avatarUrl: filledText,
  packCount: amount,
  favoriteStickerCount: amount,
  lastStickerActivityAt: text,
});
export type AdminStickerUser = ReturnType<typeof readAdminStickerUser>;

export const readStickerFavoriteUser = shape({ ...ownerFields, usedCount: amount, addedAt: text });
export type StickerFavoriteUser = ReturnType<typeof readStickerFavoriteUser>;

export const readUserStickerCollection = shape({
  user: shape(ownerFields),
  packs: listOf(shape({ packId: text, name: text, coverUrl: filledText, stickerCount: amount, addedAt: text })),
  favorites: listOf(readAdminSticker),
});
export type AdminUserStickerCollection = ReturnType<typeof readUserStickerCollection>;
