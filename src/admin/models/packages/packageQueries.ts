import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { type ModelPackageInput, type ModelPackageItemInput, readModelPackage } from '#core/api/admin/modelPackages.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { readRequired } from '#core/lib/read.ts';
import { apiConfigQueryKeys } from '#core/query/keys.ts';
import { readRequiredList } from '../modelQueries.ts';

const packagesKey = ['admin', 'model-packages'] as const;
/** The second is the offer in the user's model settings. */
const invalidates = [packagesKey, apiConfigQueryKeys.packages()];

export const useAdminModelPackages = adminQuery(() => ({
  key: packagesKey,
  path: '/api/v1/admin/model-packages',
  read: readRequiredList(readModelPackage),
}));

export const useCreateAdminModelPackage = adminMutation({
  send: async (fields: ModelPackageInput) =>
    readRequired(await api.post('/api/v1/admin/model-packages', fields), readModelPackage),
  invalidates,
});

export const useUpdateAdminModelPackage = adminMutation({
  send: ({ id, payload }: { id: string; payload: ModelPackageInput }) =>
    api.patch(apiPath`/api/v1/admin/model-packages/${id}`, payload),
  invalidates,
});

export const useReplaceAdminModelPackageItems = adminMutation({
  send: ({ id, items }: { id: string; items: ModelPackageItemInput[] }) =>
    api.put(apiPath`/api/v1/admin/model-packages/${id}/items`, { items }),
  invalidates,
});
