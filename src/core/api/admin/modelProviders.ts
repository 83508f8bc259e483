import {
  fieldsOf,
  nonEmptyText,
  hasTexts,
  type Loose,
  number,
  optionalNumber,
  optionalText,
  readList,
  text,
  texts,
} from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';

/** By name: toolCall, reasoning, vision, tts and so on. An absent one is false. */
export type ModelCapabilities = Readonly<Record<string, boolean>>;

export interface ModelPrice {
  inputPrice?: number | string;
  outputPrice?: number | string;
  unitPrice?: number | string;
  currency?: string;
  unit?: string;
  notes?: string;
}

export interface ModelRateLimit {
  requestsPerMinute?: number;
  tokensPerMinute?: number;
  requestsPerDay?: number;
  imagesPerMinute?: number;
  audioSecondsPerMinute?: number;
  concurrentRequests?: number;
  notes?: string;
}

export interface Modalities {
  inputModalities: readonly string[];
  outputModalities: readonly string[];
}

/** One model of a provider instance. */
export interface ProviderModel {
  id: string;
  /** What the provider calls it. */
  modelId: string;
  modelName: string;
  tier: string | null;
  capabilities: ModelCapabilities;
  /** 0 when it isn't known. */
  contextWindow: number;
  commercials: {
    pricing: readonly ModelPrice[];
    rateLimits: readonly ModelRateLimit[];
    metadata: Modalities & { displayName?: string; taskTypes: readonly string[] };
  };
  /** "fetched", "manual" or "hardcoded". */
  source: string;
  enabled: boolean;
  /** Only in the overview. */
  usage?: { totalTokens: number; callCount: number };
}

/** An account with a provider. */
export interface ProviderOverviewInstance {
  id: string;
  name: string;
  priority: number;
  apiKeyMasked: string;
  status: string;
  enabled: boolean;
  models: ProviderModel[];
}

export interface ProviderOverviewGroup {
  provider: { id: string; name: string; apiFormat: string };
  instances: ProviderOverviewInstance[];
}

export interface ProviderInstanceGroup {
  provider: { id: string; name: string };
  instances: { id: string; enabled: boolean }[];
}

/** A model that can be chosen. */
export interface ModelOption extends Modalities {
  /** Its model reference. */
  id: string;
  name: string;
  /** The provider's id. */
  provider: string;
  capabilities: ModelCapabilities;
  capabilityKeys: readonly string[];
  supportedActions: readonly string[];
  recommendedTaskTypes: readonly string[];
  tier: string | null;
}

export interface FetchModelsResult {
  success: boolean;
  modelCount: number;
  error?: string;
}

const readCapabilities = (value: unknown): ModelCapabilities =>
  Object.fromEntries(Object.entries(fieldsOf(value)).map(([name, flag]) => [name, flag === true]));

const readModalities = shape<Modalities>({
  inputModalities: texts,
  outputModalities: texts,
});

const readPriceFigure = (value: unknown) => optionalNumber(value) ?? optionalText(value);

const readPrice = shape<ModelPrice>({
  inputPrice: readPriceFigure,
  outputPrice: readPriceFigure,
  unitPrice: readPriceFigure,
  currency: optionalText,
  unit: optionalText,
  notes: optionalText,
});

const readRateLimit = shape<ModelRateLimit>({
  requestsPerMinute: optionalNumber,
  tokensPerMinute: optionalNumber,
  requestsPerDay: optionalNumber,
  imagesPerMinute: optionalNumber,
  audioSecondsPerMinute: optionalNumber,
  concurrentRequests: optionalNumber,
  notes: optionalText,
});

const readUsage = shape({ totalTokens: numberOrZero, callCount: numberOrZero });

export function readProviderModel(raw: Loose): ProviderModel | undefined {
  if (!hasTexts(raw, 'id', 'modelId')) return undefined;
  const commercials = fieldsOf(raw['commercials']);
  const metadata = fieldsOf(commercials['metadata']);
  return {
    id: raw.id,
    modelId: raw.modelId,
    modelName: text(raw['modelName'], raw.modelId),
    tier: nonEmptyText(raw['tier']),
    capabilities: readCapabilities(raw['capabilities']),
    contextWindow: number(raw['contextWindow'], 0),
    commercials: {
      pricing: readList(commercials['pricing'], readPrice),
      rateLimits: readList(commercials['rateLimits'], readRateLimit),
      metadata: {
        ...readModalities(metadata),
        displayName: optionalText(metadata['displayName']),
        taskTypes: texts(metadata['taskTypes']),
      },
    },
    source: text(raw['source']),
    enabled: raw['enabled'] === true,
    usage: readUsage(raw['usage']),
  };
}

function readInstance(raw: Loose): ProviderOverviewInstance | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    id: raw.id,
    name: text(raw['name'], raw.id),
    priority: number(raw['priority'], 0),
    apiKeyMasked: text(raw['apiKeyMasked']),
    status: text(raw['status']),
    enabled: raw['enabled'] === true,
    models: readList(raw['models'], readProviderModel),
  };
}

export function readProviderGroup(raw: Loose): ProviderOverviewGroup | undefined {
  const provider = fieldsOf(raw['provider']);
  if (!hasTexts(provider, 'id')) return undefined;
  return {
    provider: { id: provider.id, name: text(provider['name'], provider.id), apiFormat: text(provider['apiFormat']) },
    instances: readList(raw['instances'], readInstance),
  };
}

export function readModelOption(raw: Loose): ModelOption | undefined {
  if (!hasTexts(raw, 'id', 'provider')) return undefined;
  return {
    ...readModalities(raw),
    id: raw.id,
    provider: raw.provider,
    name: text(raw['name'], raw.id),
    capabilities: readCapabilities(raw['capabilities']),
    capabilityKeys: texts(raw['capabilityKeys']),
    supportedActions: texts(raw['supportedActions']),
    recommendedTaskTypes: texts(raw['recommendedTaskTypes']),
    tier: nonEmptyText(raw['tier']),
  };
}

export const readFetchModelsResult = shape<FetchModelsResult>({
  success: flag,
  modelCount: numberOrZero,
  error: optionalText,
});
