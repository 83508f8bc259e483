import type { AdminSticker, AdminStickerPack, StickerPackInput } from '#core/api/admin/stickers.ts';

export type PackForm = Required<StickerPackInput>;

export const toPackForm = (pack: Partial<AdminStickerPack> = {}): PackForm => ({
  name: pack.name ?? '',
  description: pack.description ?? '',
  isOfficial: pack.isOfficial ?? true,
  isPublic: pack.isPublic ?? true,
});

export const toPackInput = (form: PackForm): StickerPackInput => ({
  ...form,
  name: form.name.trim(),
  description: form.description.trim() || undefined,
});

/** The tags as one text. */
export type StickerForm = { description: string; tags: string };

export const toStickerForm = ({ description, tags }: AdminSticker): StickerForm => ({
  description,
  tags: tags.join(', '),
});

export const toStickerInput = ({ description, tags }: StickerForm) => ({
  description: description.trim() || undefined,
  tags: tags.split(/[,，\s]+/).filter(Boolean),
});
