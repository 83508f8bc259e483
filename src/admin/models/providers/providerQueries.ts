import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import { readFetchModelsResult, readProviderGroup, readProviderModel } from '#core/api/admin/modelProviders.ts';
import type { RoutingConfigInput } from '#core/api/admin/modelRouting.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { text } from '#core/lib/read.ts';
import { listOf, shape } from '#core/lib/shape.ts';
import { readRequiredList, routingKeys } from '../modelQueries.ts';

export const useAdminModelProvidersOverview = adminQuery((days: number = 30) => ({
  key: ['admin', 'model-providers', 'overview', days],
  path: '/api/v1/admin/model-providers/overview',
  params: { days },
  read: readRequiredList(listOf(readProviderGroup)),
}));

export const useAdminProviderInstance = adminQuery((id: string) => ({
  key: ['admin', 'provider-instance', id],
  path: endpoint`/api/v1/admin/provider-instances/${id}`,
  read: shape({ name: text }),
}));

export const useAdminProviderInstanceModels = adminQuery((id: string) => ({
  key: ['admin', 'provider-models', id],
  path: endpoint`/api/v1/admin/provider-instances/${id}/models`,
  read: readRequiredList(listOf(readProviderModel)),
  staleTime: 0,
}));

export const useFetchAdminProviderInstanceModels = adminMutation({
  send: async (id: string) =>
    readFetchModelsResult(
      await api.post(apiPath`/api/v1/admin/provider-instances/${id}/fetch-models`, {}, longTimeout),
    ),
  invalidates: (id) => [
    ['admin', 'provider-models', id],
    ['admin', 'model-providers'],
    ['admin', 'model-options'],
  ],
});

export const useSetAdminProviderModelEnabled = adminMutation({
  send: ({ id, enabled }: { id: string; enabled: boolean }) =>
    api.post(apiPath`/api/v1/admin/provider-models/${id}/${enabled ? 'enable' : 'disable'}`, {}),
  invalidates: [['admin', 'provider-models'], ['admin', 'model-providers'], ['admin', 'model-options'], ...routingKeys],
});

interface SceneRouting {
  executionTargetKey: string;
  taskType: string;
  configs: Omit<RoutingConfigInput, 'reasoningEffort'>[];
}

export const useUpdateAdminModelSceneRouting = adminMutation({
  send: ({ executionTargetKey, ...body }: SceneRouting) =>
    api.put(apiPath`/api/v1/admin/model-scenes/${executionTargetKey}/routing`, body),
  invalidates: routingKeys,
});
