import { adminMutation, unlessToasted } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { type ApiKeyInput, readSystemApiKey } from '#core/api/admin/apiKeys.ts';
import { api } from '#core/http/request.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, text } from '#core/lib/read.ts';
import { inField, listOf } from '#core/lib/shape.ts';

const key = ['admin', 'api-keys'] as const;
const invalidates = [key];
const path = '/api/v1/admin/api-keys';
const keyPath = (id: string) => apiPath`/api/v1/admin/api-keys/${id}`;

export const useAdminApiKeys = adminQuery(() => ({
  key,
  path,
  read: inField('keys', listOf(readSystemApiKey)),
  staleTime: 0,
}));

/** Returns the plain key, which no later answer holds. */
export const useCreateAdminApiKey = adminMutation({
  send: async (fields: ApiKeyInput) => text(fieldsOf(await api.post(path, fields))['key']),
  invalidates,
});

export const useUpdateAdminApiKey = adminMutation({
  send: ({ id, ...fields }: ApiKeyInput & { id: string }) => api.patch(keyPath(id), fields),
  invalidates,
  awaitsRefetch: true,
});

export const useRevokeAdminApiKey = adminMutation({
  send: (id: string) => api.delete(keyPath(id)),
  invalidates,
  errorText: unlessToasted((error) => `撤销失败：${messageOf(error, '未知错误')}`),
});
