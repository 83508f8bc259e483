import type {
  FetchModelsResult,
  ModelOption,
  ProviderInstanceGroup,
  ProviderModel,
  ProviderOverviewGroup,
} from '#core/api/admin/modelProviders.ts';
import {
  isUsable,
  type Model,
  modelRefOf,
  models,
  type ProviderInstance,
  providerInstances,
  providerOf,
  providers,
} from '../../../records/ai/providers.ts';
import { groupBy } from '../../../server/lists.ts';
import { staffRoutes } from '../../../server/router.ts';
import { Period, recentCalls, usageOf } from './recentCalls.ts';

const modelsOf = (instanceId: string): Model[] => models.all().filter((model) => model.instanceId === instanceId);

const providerGroups = () =>
  providers.all().map(({ id, name, apiFormat }) => ({
    provider: { id, name, apiFormat },
    instances: providerInstances.all().filter(({ providerId }) => providerId === id),
  }));

function optionView(model: Model): ModelOption {
  const { taskTypes, ...modalities } = model.commercials.metadata;
  return {
    ...modalities,
    id: modelRefOf(model),
    name: model.modelName,
    provider: providerOf(model).id,
    capabilities: model.capabilities,
    capabilityKeys: model.capabilityKeys,
    supportedActions: [],
    recommendedTaskTypes: taskTypes,
    tier: model.tier,
  };
}

export const providerRoutes = staffRoutes({
  'GET /v1/admin/providers': (): { data: ProviderInstanceGroup[] } => ({ data: providerGroups() }),

  'GET /v1/admin/model-providers/overview': ({ readQuery }): { data: ProviderOverviewGroup[] } => {
    const calls = groupBy(recentCalls(readQuery(Period).days), (call) => `${call.providerId}/${call.modelId}`);
    const withUsage = (model: Model) => ({ ...model, usage: usageOf(calls.get(modelRefOf(model)) ?? []) });
    const withModels = (instance: ProviderInstance) => ({ ...instance, models: modelsOf(instance.id).map(withUsage) });
    return { data: providerGroups().map((group) => ({ ...group, instances: group.instances.map(withModels) })) };
  },

  'GET /v1/admin/provider-instances/:id': ({ params }): ProviderInstance => providerInstances.need(params.id),

  'GET /v1/admin/provider-instances/:id/models': ({ params }): { data: ProviderModel[] } => ({
    data: modelsOf(providerInstances.need(params.id).id),
  }),

  // No vendor is asked: a sample provider has the models that it came with.
  'POST /v1/admin/provider-instances/:id/fetch-models': ({ params }): FetchModelsResult => {
    const { id, fetchError } = providerInstances.need(params.id);
    if (fetchError) return { success: false, modelCount: 0, error: fetchError };
    return { success: true, modelCount: modelsOf(id).filter(({ source }) => source === 'fetched').length };
  },

  'POST /v1/admin/provider-models/:id/enable': ({ params }): ProviderModel =>
    models.patch(params.id, { enabled: true }),

  'POST /v1/admin/provider-models/:id/disable': ({ params }): ProviderModel =>
    models.patch(params.id, { enabled: false }),

  'GET /v1/admin/model-options': (): { data: ModelOption[] } => ({
    data: models.all().filter(isUsable).map(optionView),
  }),
});
