import { fieldsOf, nonEmptyText, numberOrNull, text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

const readPackFields = shape({
  id: text,
  name: text,
  description: text,
  coverUrl: nonEmptyText,
  isOfficial: flag,
  isPublic: flag,
  userCount: numberOrZero,
});

export function readAdminStickerPack(value: unknown) {
  const { itemCount, _count } = fieldsOf(value);
  return { ...readPackFields(value), itemCount: numberOrNull(itemCount) ?? numberOrZero(fieldsOf(_count).items) };
}
export type AdminStickerPack = ReturnType<typeof readAdminStickerPack>;
export type StickerPackInput = Pick<AdminStickerPack, 'name' | 'isOfficial' | 'isPublic'> & { description?: string };

export const readAdminSticker = shape({
  id: text,
  fileUrl: text,
  description: text,
  tags: texts,
  packCount: numberOrZero,
  favoriteUserCount: numberOrZero,
});
export type AdminSticker = ReturnType<typeof readAdminSticker>;

const ownerFields = { id: text, nickname: text, userHandle: text, phone: text, email: text };
export type StickerOwner = Record<keyof typeof ownerFields, string>;

export const readAdminStickerUser = shape({
  ...ownerFields,
  avatarUrl: nonEmptyText,
  packCount: numberOrZero,
  favoriteStickerCount: numberOrZero,
  lastStickerActivityAt: text,
});
export type AdminStickerUser = ReturnType<typeof readAdminStickerUser>;

export const readStickerFavoriteUser = shape({ ...ownerFields, usedCount: numberOrZero, addedAt: text });
export type StickerFavoriteUser = ReturnType<typeof readStickerFavoriteUser>;

export const readUserStickerCollection = shape({
  user: shape(ownerFields),
  packs: listOf(shape({ packId: text, name: text, coverUrl: nonEmptyText, stickerCount: numberOrZero, addedAt: text })),
  favorites: listOf(readAdminSticker),
});
export type AdminUserStickerCollection = ReturnType<typeof readUserStickerCollection>;
