import { useMutation } from '@tanstack/react-query';
import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { instantMutation } from '#admin/frame/data/instantMutation.ts';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import {
  readWorldbookCollection,
  readWorldbookEntry,
  readWorldbookImport,
  type WorldbookCollection,
} from '#core/api/admin/worldbooks.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { numberOrZero, inField, listOf, shape } from '#core/lib/shape.ts';

export const ENTRIES_PER_PAGE = 20;

export const WORLDBOOK_SCOPE_LABELS = labelTable({ global: '全局', group: '分组', character: '角色' });

const collectionsKey = ['admin', 'worldbook-collections'] as const;
const collectionsPath = '/api/v1/admin/worldbook-collections';
const collectionPath = (id: string) => apiPath`/api/v1/admin/worldbook-collections/${id}`;

export const useAdminWorldbookCollections = adminQuery((scope: string = '') => ({
  key: [...collectionsKey, scope],
  path: collectionsPath,
  params: { scope },
  read: inField('collections', listOf(readWorldbookCollection)),
}));

export const useAdminWorldbookEntries = adminQuery((page: number, search: string, entryType: string) => ({
  key: ['admin', 'worldbook-entries', page, search, entryType],
  path: '/api/v1/admin/worldbook-entries',
  params: { page, pageSize: ENTRIES_PER_PAGE, search, entryType },
  searched: search,
  read: shape({ entries: listOf(readWorldbookEntry), total: numberOrZero }),
  keepsPrevious: true,
}));

export const useCreateAdminWorldbookCollection = adminMutation({
  send: (fields: { name: string; scope: string; targetGroupKey?: string; priority: number }) =>
    api.post(collectionsPath, fields),
  invalidates: [collectionsKey],
});

export const useDeleteAdminWorldbookCollection = () =>
  useMutation(
    instantMutation({
      queryKey: useAdminWorldbookCollections.options().queryKey,
      patch: (collections: WorldbookCollection[], deletedId: string) =>
        collections.filter(({ id }) => id !== deletedId),
      mutationFn: (id) => deleteRecord(collectionPath(id)),
      alsoInvalidates: [['admin', 'worldbook-entries']],
    }),
  );

export const useSetAdminWorldbookCollectionEnabled = adminMutation({
  send: ({ id, enabled }: { id: string; enabled: boolean }) => api.patch(collectionPath(id), { enabled }),
  invalidates: [collectionsKey],
});

export const useImportAdminWorldbookEntries = adminMutation({
  send: async ({ id, payload }: { id: string; payload: unknown }) =>
    readWorldbookImport(await api.post(`${collectionPath(id)}/import`, { payload }, longTimeout)),
  invalidates: [['admin', 'worldbook-entries']],
});
