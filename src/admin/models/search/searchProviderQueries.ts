import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { fetchLatestRow } from '#admin/frame/data/fetchLatestRow.ts';
import {
  readSearchProviderInstance,
  readSearchTestResult,
  type SearchProviderInput,
} from '#core/api/admin/searchProviders.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';
import type { MergeInto } from '#shell/forms/useRecordDraft.ts';
import { type SearchKeyForm, toSearchKeyForm, toSearchKeyInput } from './searchKeyForm.ts';

const key = ['admin', 'search-provider-instances'] as const;
const invalidates = [key];
const instancePath = (id: string) => apiPath`/api/v1/admin/search-provider-instances/${id}`;
const readProviders = inField('data', listOf(inField('instances', listOf(readSearchProviderInstance))));

export const useAdminSearchProviderInstances = adminQuery(() => ({
  key,
  path: '/api/v1/admin/search-providers',
  read: (answer) => readProviders(answer).flat(),
}));

export const useCreateAdminSearchProviderInstance = adminMutation({
  send: (fields: SearchProviderInput & { providerId: string; enabled: boolean }) =>
    api.post('/api/v1/admin/search-provider-instances', fields),
  invalidates,
});

export const useUpdateAdminSearchProviderInstance = adminMutation({
  async send({ id, mergeInto }: { id: string; mergeInto: MergeInto<SearchKeyForm> }) {
    const stored = await fetchLatestRow(useAdminSearchProviderInstances.options(), id);
    return api.patch(instancePath(id), toSearchKeyInput(mergeInto(toSearchKeyForm(stored))));
  },
  invalidates,
});

export const useDeleteAdminSearchProviderInstance = adminMutation({
  send: (id: string) => deleteRecord(instancePath(id)),
  invalidates,
});

export const useSetAdminSearchProviderInstanceEnabled = adminMutation({
  send: ({ id, enabled }: { id: string; enabled: boolean }) =>
    api.post(`${instancePath(id)}/${enabled ? 'enable' : 'disable'}`, {}),
  invalidates,
});

export const useTestAdminSearchProviderInstance = adminMutation({
  send: async (id: string) => readSearchTestResult(await api.post(`${instancePath(id)}/test`, {}, longTimeout)),
});
