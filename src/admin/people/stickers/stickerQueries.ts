import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { fetchLatestRow } from '#admin/frame/data/fetchLatestRow.ts';
import {
  readAdminSticker,
  readAdminStickerPack,
  readAdminStickerUser,
  readStickerFavoriteUser,
  readUserStickerCollection,
} from '#core/api/admin/stickers.ts';
import { fileRequest } from '#core/http/files.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { text } from '#core/lib/read.ts';
import { numberOrZero, inField, listOf, shape } from '#core/lib/shape.ts';
import { optimizeImageForUpload } from '#core/media/prepareImage.ts';
import type { MergeInto } from '#shell/forms/useRecordDraft.ts';
import {
  type PackForm,
  type StickerForm,
  toPackForm,
  toPackInput,
  toStickerForm,
  toStickerInput,
} from './stickerForms.ts';

const stickersKey = ['admin', 'stickers'] as const;
const packsKey = ['admin', 'sticker-packs'] as const;
const usersKey = ['admin', 'sticker-users'] as const;
/** Packs and stickers show in the counts of each other and in the users' collections. */
const invalidates = [stickersKey, packsKey, usersKey];
const packPath = (id: string) => apiPath`/api/v1/admin/sticker-packs/${id}`;
const DETAIL_STALE_TIME_MS = 15_000;

export const useAdminStickers = adminQuery((params: { q?: string; tag?: string; packId?: string; limit: number }) => ({
  key: [...stickersKey, params],
  path: '/api/v1/admin/stickers',
  params,
  searched: params.q,
  read: shape({ stickers: listOf(readAdminSticker), total: numberOrZero }),
}));

/** The search finds ids, too. */
const stickersFoundBy = adminQuery((id: string) => ({
  key: [...stickersKey, 'found', id],
  path: '/api/v1/admin/stickers',
  params: { q: id, limit: 100 },
  searched: id,
  read: inField('stickers', listOf(readAdminSticker)),
}));

export const useAdminStickerPacks = adminQuery(
  (params: { q: string; isPublic: string; isOfficial: string; limit: number }) => ({
    key: [...packsKey, params],
    path: '/api/v1/admin/sticker-packs',
    params,
    searched: params.q,
    read: inField('packs', listOf(readAdminStickerPack)),
  }),
);

export const useAdminStickerUsers = adminQuery((params: { q: string; limit: number }) => ({
  key: [...usersKey, params],
  path: '/api/v1/admin/sticker-users',
  params,
  searched: params.q,
  read: inField('users', listOf(readAdminStickerUser)),
}));

export const useAdminUserStickerCollection = adminQuery((userId: string) => ({
  key: [...usersKey, userId, 'collection'],
  path: endpoint`/api/v1/admin/users/${userId}/stickers`,
  read: readUserStickerCollection,
  staleTime: DETAIL_STALE_TIME_MS,
}));

export const useAdminStickerFavoriteUsers = adminQuery((stickerId: string) => ({
  key: [...stickersKey, stickerId, 'users'],
  path: endpoint`/api/v1/admin/stickers/${stickerId}/users`,
  read: inField('users', listOf(readStickerFavoriteUser)),
  staleTime: DETAIL_STALE_TIME_MS,
}));

export const useCreateAdminStickerPack = adminMutation({
  send: (form: PackForm) => api.post('/api/v1/admin/sticker-packs', toPackInput(form)),
  invalidates,
});

export const useUpdateAdminStickerPack = adminMutation({
  async send({ id, mergeInto }: { id: string; mergeInto: MergeInto<PackForm> }) {
    const found = useAdminStickerPacks.options({ q: id, isPublic: '', isOfficial: '', limit: 80 });
    const stored = await fetchLatestRow(found, id);
    return api.patch(packPath(id), toPackInput(mergeInto(toPackForm(stored))));
  },
  invalidates,
});

export const useDeleteAdminStickerPack = adminMutation({
  send: (id: string) => deleteRecord(packPath(id)),
  invalidates,
});

const readUploadedIds = inField('stickers', listOf(inField('sticker', inField('id', text))));

export const useUploadAdminStickersToPack = adminMutation({
  async send({ packId, files }: { packId: string; files: File[] }) {
    const body = new FormData();
    const prepare = async (file: File) =>
      file.type === 'image/svg+xml' ? file : optimizeImageForUpload(file, 'sticker');
    for (const file of await Promise.all(files.map(prepare))) body.append('files', file);
    const uploaded = await fileRequest('/api/v1/admin/stickers/upload', { method: 'POST', body }, 'Upload', '上传失败');
    await api.post(`${packPath(packId)}/stickers`, { stickerIds: readUploadedIds(uploaded) });
  },
  invalidates,
});

export const useRemoveAdminStickerFromPack = adminMutation({
  send: ({ packId, stickerId }: { packId: string; stickerId: string }) =>
    deleteRecord(apiPath`/api/v1/admin/sticker-packs/${packId}/stickers/${stickerId}`),
  invalidates,
});

export const useUpdateAdminSticker = adminMutation({
  async send({ id, mergeInto }: { id: string; mergeInto: MergeInto<StickerForm> }) {
    const stored = await fetchLatestRow(stickersFoundBy.options(id), id);
    return api.patch(apiPath`/api/v1/admin/stickers/${id}`, toStickerInput(mergeInto(toStickerForm(stored))));
  },
  invalidates,
});

export const useAssignAdminCharacterStickerPacks = adminMutation({
  async send({ characterIds, packIds }: { characterIds: string[]; packIds: string[] }) {
    for (const id of characterIds) await api.post(apiPath`/api/v1/admin/characters/${id}/sticker-packs`, { packIds });
  },
});
