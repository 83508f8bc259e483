import type { ModelPrice } from '#core/api/admin/modelProviders.ts';
import { collection } from '../../server/store.ts';

export interface Provider {
  id: string;
  name: string;
  apiFormat: string;
  baseUrl: string;
}

/** An account with a provider. */
export interface ProviderInstance {
  id: string;
  providerId: string;
  name: string;
  priority: number;
  apiKeyMasked: string;
  status: string;
  enabled: boolean;
  fetchError?: string;
}

export interface Model {
  id: string;
  instanceId: string;
  /** What the provider calls it; may hold slashes. */
  modelId: string;
  modelName: string;
  tier: string | null;
  /** An absent one is false. */
  capabilities: Readonly<Record<string, boolean>>;
  capabilityKeys: readonly string[];
  contextWindow: number;
  commercials: {
    pricing: readonly ModelPrice[];
    rateLimits: readonly Readonly<Record<string, number | string>>[];
    metadata: Readonly<Record<'taskTypes' | 'inputModalities' | 'outputModalities', readonly string[]>>;
  };
  source: 'fetched' | 'manual' | 'hardcoded';
  enabled: boolean;
}

export const providers = collection<Provider>('providers');
export const providerInstances = collection<ProviderInstance>('provider-instances', undefined, {
  isWhole: ({ providerId }) => providers.get(providerId) !== undefined,
});
export const models = collection<Model>('models', undefined, {
  isWhole: ({ instanceId }) => providerInstances.get(instanceId) !== undefined,
});

export const providerOf = (model: Model): Provider =>
  providers.need(providerInstances.need(model.instanceId).providerId);

/** "<provider>/<model>": how rules and packages name a model. */
export const modelRefOf = (model: Model): string => `${providerOf(model).id}/${model.modelId}`;

export const isUsable = (model: Model): boolean => model.enabled && providerInstances.need(model.instanceId).enabled;

export const usableModel = (modelRef: string): Model | undefined =>
  models.find((model) => isUsable(model) && modelRefOf(model) === modelRef);
