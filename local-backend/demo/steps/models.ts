/*
 * Loads the demo's model setup: the registry with its scenes, then providers, instances, models,
 * routing rules, packages and prompt slots. The schemas fill in defaults as the lists are read,
 * and records that the samples name by a key are stored with that key as their id. References
 * between the lists aren't compared here, except that a scene must have its execution target.
 */
import * as v from 'valibot';
import { modelPackages } from '../../records/ai/packages.ts';
import { promptSlots } from '../../records/ai/promptSlots.ts';
import { models, providerInstances, providers } from '../../records/ai/providers.ts';
import { registryAgents, scenes, taskTypes } from '../../records/ai/registry.ts';
import { routingRules } from '../../records/ai/routing.ts';
import { anyObject } from '../../server/schemas.ts';
import { demoList, demoText, demoTime, demoValue } from '../read.ts';

const text = v.string();
const texts = v.array(text);
const modalities = { inputModalities: texts, outputModalities: texts };
/**
 * Routing rules and package items choose a model in the same way, so both spread these fields. A
 * sample may name just the model: the mode is then `default` and the effort null.
 */
const modelChoice = {
  modelRef: text,
  reasoningMode: v.optional(v.picklist(['default', 'on', 'off']), 'default'),
  reasoningEffort: v.nullish(v.picklist(['low', 'medium', 'high']), null),
};

const Registry = v.object({
  taskTypes: v.array(
    v.object({
      key: text,
      label: text,
      description: text,
      requiredCapabilityKeys: texts,
      preferredModelTiers: texts,
      ...modalities,
    }),
  ),
  executionTargets: v.array(v.object({ key: text, label: demoText, description: demoText, agentKey: text })),
  agents: v.array(
    v.object({
      key: text,
      displayName: text,
      description: text,
      recommendedTaskType: text,
      visibleInAdmin: v.optional(v.boolean(), true),
    }),
  ),
});
const Scene = v.object({
  key: text,
  name: text,
  taskType: text,
  configurableInUserSettings: v.boolean(),
  ...modalities,
});

const Provider = v.object({ id: text, name: text, apiFormat: text, baseUrl: text });
const Instance = v.object({
  id: text,
  providerId: text,
  name: text,
  priority: v.number(),
  apiKeyMasked: text,
  status: text,
  enabled: v.boolean(),
  fetchError: v.optional(text),
});
/**
 * Every field is optional, so a price can be given by input and output or by unit, with whatever
 * else is known.
 */
const Price = v.partial(
  v.object({
    inputPrice: v.number(),
    outputPrice: v.number(),
    unitPrice: v.number(),
    currency: text,
    unit: text,
    notes: text,
  }),
);
const Model = v.object({
  id: text,
  instanceId: text,
  modelId: text,
  modelName: text,
  tier: v.nullable(text),
  capabilities: v.record(text, v.boolean()),
  capabilityKeys: texts,
  contextWindow: v.number(),
  commercials: v.object({
    pricing: v.array(Price),
    rateLimits: v.array(v.record(text, v.union([v.number(), text]))),
    metadata: v.object({ taskTypes: texts, ...modalities }),
  }),
  source: v.picklist(['fetched', 'manual', 'hardcoded']),
  enabled: v.boolean(),
});

const Rule = v.object({
  ...modelChoice,
  id: text,
  taskType: text,
  executionTargetKey: v.nullable(text),
  priority: v.number(),
  routingMode: v.picklist(['primary', 'fallback']),
  enabled: v.boolean(),
  conditions: anyObject,
  createdBy: text,
  createdAt: demoTime,
  updatedAt: demoTime,
});
const Package = v.object({
  id: text,
  slug: text,
  name: demoText,
  description: demoText,
  priceLabel: demoText,
  inputTokenCreditRatio: v.number(),
  outputTokenCreditRatio: v.number(),
  priceMultiplier: v.number(),
  isDefault: v.boolean(),
  vipRequired: v.boolean(),
  enabled: v.boolean(),
  sortOrder: v.number(),
  updatedAt: demoTime,
  items: v.array(v.object({ ...modelChoice, executionTargetKey: text, priceLabel: v.nullish(text, null) })),
});
/**
 * A slot can leave out its default content, its switch and its place; it is then empty, enabled
 * and sorted at 0.
 */
const Slot = v.object({
  slotKey: text,
  title: text,
  description: text,
  injectionPoints: texts,
  systemVariables: texts,
  defaultContent: v.optional(text, ''),
  versions: v.array(v.object({ version: v.number(), note: text, content: text, createdAt: demoTime })),
  isDynamic: v.boolean(),
  enabled: v.optional(v.boolean(), true),
  sortOrder: v.optional(v.number(), 0),
});

function loadRegistry(): void {
  const registry = demoValue('models', 'registry', Registry);
  // The collection finds records by id, so the sample's key is moved there and not kept as a
  // second field.
  for (const { key, ...taskType } of registry.taskTypes) taskTypes.put({ ...taskType, id: key });
  for (const { key, ...agent } of registry.agents) registryAgents.put({ ...agent, id: key });
  for (const scene of demoList('models', 'scenes', Scene)) {
    // Scene and execution target describe the same thing in two lists and belong together by key.
    // Targets aren't stored on their own, so one that no scene names leaves no record.
    const target = registry.executionTargets.find(({ key }) => key === scene.key);
    // The error stops the whole load here: task types, agents and earlier scenes are already
    // stored, but providers and all that follows are not.
    if (!target) throw new Error(`The scene ${scene.key} has no execution target.`);
    // The scene is spread last, so its values win where both have a field. The target adds the
    // label, the description and the agentKey.
    const { key, ...fields } = { ...target, ...scene };
    scenes.put({ ...fields, id: key });
  }
}

/** Who calls models, which there are, which serves what, and the prompt slots. */
export function loadModels(): void {
  loadRegistry();
  for (const provider of demoList('models', 'providers', Provider)) providers.put(provider);
  for (const instance of demoList('models', 'providerInstances', Instance)) providerInstances.put(instance);
  for (const model of demoList('models', 'models', Model)) models.put(model);
  for (const rule of demoList('models', 'routingRules', Rule)) routingRules.put(rule);
  // Sample packages have just the time of their last change, which serves as the time of creation
  // too.
  for (const each of demoList('models', 'packages', Package)) modelPackages.put({ ...each, createdAt: each.updatedAt });
  // Here slotKey plays the part that key has in the registry.
  for (const { slotKey, ...slot } of demoList('models', 'promptSlots', Slot)) promptSlots.put({ ...slot, id: slotKey });
}
