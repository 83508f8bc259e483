import {
  fieldsOf,
  nonEmptyText,
  hasTexts,
  type Loose,
  number,
  optionalNumber,
  optionalText,
  text,
  texts,
} from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

/** By name: toolCall, reasoning, vision, tts and so on. An absent one is false. */
export type ModelCapabilities = Readonly<Record<string, boolean>>;

const readPriceFigure = (value: unknown) => optionalNumber(value) ?? optionalText(value);

const readPrice = shape({
  inputPrice: readPriceFigure,
  outputPrice: readPriceFigure,
  unitPrice: readPriceFigure,
  currency: optionalText,
  unit: optionalText,
  notes: optionalText,
});
export type ModelPrice = ReturnType<typeof readPrice>;

const readRateLimit = shape({
  requestsPerMinute: optionalNumber,
  tokensPerMinute: optionalNumber,
  requestsPerDay: optionalNumber,
  imagesPerMinute: optionalNumber,
  audioSecondsPerMinute: optionalNumber,
  concurrentRequests: optionalNumber,
  notes: optionalText,
});
type ModelRateLimit = ReturnType<typeof readRateLimit>;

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

const readCapabilities = (value: unknown): ModelCapabilities =>
  Object.fromEntries(Object.entries(fieldsOf(value)).map(([name, flag]) => [name, flag === true]));

const readCommercials = shape({
  pricing: listOf(readPrice),
  rateLimits: listOf(readRateLimit),
  metadata: shape({ inputModalities: texts, outputModalities: texts, displayName: optionalText, taskTypes: texts }),
});

const readUsage = shape({ totalTokens: numberOrZero, callCount: numberOrZero });

export function readProviderModel(raw: Loose): ProviderModel | undefined {
  if (!hasTexts(raw, 'id', 'modelId')) return undefined;
  return {
    id: raw.id,
    modelId: raw.modelId,
    modelName: text(raw['modelName'], raw.modelId),
    tier: nonEmptyText(raw['tier']),
    capabilities: readCapabilities(raw['capabilities']),
    contextWindow: number(raw['contextWindow'], 0),
    commercials: readCommercials(raw['commercials']),
    source: text(raw['source']),
    enabled: raw['enabled'] === true,
    usage: readUsage(raw['usage']),
  };
}

const readInstanceFields = shape({
  id: text,
  priority: numberOrZero,
  apiKeyMasked: text,
  status: text,
  enabled: flag,
  models: listOf(readProviderModel),
});
const readInstance = (raw: Loose) => ({ ...readInstanceFields(raw), name: text(raw['name'], text(raw['id'])) });
/** An account with a provider. */
export type ProviderOverviewInstance = ReturnType<typeof readInstance>;

export function readProviderGroup(raw: Loose) {
  const provider = fieldsOf(raw['provider']);
  if (!hasTexts(provider, 'id')) return undefined;
  return {
    provider: { id: provider.id, name: text(provider['name'], provider.id), apiFormat: text(provider['apiFormat']) },
    instances: listOf(readInstance)(raw['instances']),
  };
}
export type ProviderOverviewGroup = NonNullable<ReturnType<typeof readProviderGroup>>;

export function readModelOption(raw: Loose): ModelOption | undefined {
  if (!hasTexts(raw, 'id', 'provider')) return undefined;
  return {
    id: raw.id,
    provider: raw.provider,
    name: text(raw['name'], raw.id),
    capabilities: readCapabilities(raw['capabilities']),
    inputModalities: texts(raw['inputModalities']),
    outputModalities: texts(raw['outputModalities']),
    capabilityKeys: texts(raw['capabilityKeys']),
    supportedActions: texts(raw['supportedActions']),
    recommendedTaskTypes: texts(raw['recommendedTaskTypes']),
    tier: nonEmptyText(raw['tier']),
  };
}

export const readFetchModelsResult = shape({
  success: flag,
  modelCount: numberOrZero,
  error: optionalText,
});
export type FetchModelsResult = ReturnType<typeof readFetchModelsResult>;
