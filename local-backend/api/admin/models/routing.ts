import * as v from 'valibot';
import type { AiRegistry } from '#core/api/admin/aiRegistry.ts';
import type {
  EffectiveRouting,
  ModelRoutingRule,
  ModelScene,
  RoutingConfigInput,
  SceneUsage,
} from '#core/api/admin/modelRouting.ts';
import { usableModel } from '../../../records/ai/providers.ts';
import { registryAgents, type Scene, scenes, taskTypes } from '../../../records/ai/registry.ts';
import { effectiveChain, effectiveModel, routingRules, rulesOf } from '../../../records/ai/routing.ts';
import type { Trace } from '../../../records/traces.ts';
import { say } from '../../../server/context.ts';
import { createRecord } from '../../../server/crud.ts';
import { groupBy, sum } from '../../../server/lists.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { wholeNumber } from '../../../server/schemas.ts';
import { modelChoiceFields } from './modelChoice.ts';
import { Period, recentCalls, usageOf } from './recentCalls.ts';

const Configs = v.array(
  v.object({
    ...modelChoiceFields,
    routingMode: v.picklist(['primary', 'fallback']),
    priority: wholeNumber,
    enabled: v.optional(v.boolean(), true),
  }),
);
const SceneChain = v.object({ taskType: v.string(), configs: Configs });

type Rules = { data: ModelRoutingRule[] };

function sceneUsage(scene: Scene, calls: readonly Trace[]): SceneUsage {
  const completed = calls.filter(({ status }) => status === 'completed');
  const hasAudio = [...scene.inputModalities, ...scene.outputModalities].includes('audio');
  return {
    ...usageOf(calls),
    generatedImages: scene.outputModalities.includes('image')
      ? sum(completed.map(({ imageCount = 1 }) => imageCount))
      : 0,
    audioCalls: hasAudio ? completed.length : 0,
    lastCalledAt: calls.at(-1)?.startedAt ?? null,
  };
}

function sceneView(scene: Scene, calls: readonly Trace[] = []): ModelScene {
  const { id, label, description, ...fields } = scene;
  const routed = effectiveModel(id);
  const currentModel = routed && {
    providerName: routed.provider.name,
    modelName: routed.model.modelName,
    routingMode: routed.routingMode,
    inheritedFromTaskType: routed.source === 'taskType',
  };
  return {
    ...fields,
    key: id,
    description: say(description),
    usage: sceneUsage(scene, calls),
    currentModel: currentModel ?? null,
  };
}

function effectiveRouting(taskType: string, sceneKey: string | null): EffectiveRouting {
  const chain = effectiveChain(taskType, sceneKey);
  const isInherited = sceneKey !== null && chain[0]?.source === 'taskType';
  return {
    source: isInherited ? 'task_type' : 'database',
    data: chain.map(({ provider, model, routingMode }) => ({
      provider_id: provider.id,
      model_id: model.modelId,
      routing_mode: routingMode,
    })),
  };
}

function replaceChain(taskType: string, sceneKey: string | null, configs: RoutingConfigInput[], userId: string): Rules {
  // No call would ever read a chain that is stored under another task type than its scene's.
  if (sceneKey !== null && scenes.need(sceneKey).taskType !== taskType) {
    refuse(400, 'INVALID_INPUT', '这个场景不属于该任务类型');
  }
  const chain = { taskType: taskTypes.need(taskType).id, executionTargetKey: sceneKey };
  for (const { id } of rulesOf(taskType, sceneKey)) routingRules.delete(id);
  for (const config of configs) createRecord(routingRules, { ...config, ...chain, conditions: {}, createdBy: userId });
  return { data: rulesOf(taskType, sceneKey) };
}

export const routingRoutes = staffRoutes({
  'GET /v1/admin/ai-registry': (): { data: AiRegistry } => ({
    data: {
      taskTypes: taskTypes.all().map(({ id, ...taskType }) => ({ ...taskType, key: id })),
      executionTargets: scenes.all().map(({ id, name, description, agentKey, inputModalities, outputModalities }) => ({
        key: id,
        label: name,
        description: say(description),
        agentKey,
        inputModalities,
        outputModalities,
      })),
      agents: registryAgents.all().map(({ id, ...agent }) => ({ ...agent, key: id })),
    },
  }),

  'GET /v1/admin/model-scenes': ({ readQuery }): { data: ModelScene[] } => {
    const calls = groupBy(recentCalls(readQuery(Period).days), (call) => call.executionTargetKey);
    return { data: scenes.all().map((scene) => sceneView(scene, calls.get(scene.id))) };
  },

  'PUT /v1/admin/model-scenes/:key/routing': ({ params, readBody, user }): Rules => {
    const { taskType, configs } = readBody(SceneChain);
    if (configs.some(({ modelRef }) => !usableModel(modelRef))) {
      refuse(409, 'MODEL_DISABLED', '这个模型或它的实例已停用，不能设为主模型');
    }
    return replaceChain(taskType, params.key, configs, user.id);
  },

  'GET /v1/admin/model-routing': (): Rules => ({ data: routingRules.all() }),

  'GET /v1/admin/model-routing/effective/:taskType': ({ params }): EffectiveRouting =>
    effectiveRouting(taskTypes.need(params.taskType).id, null),

  'GET /v1/admin/model-routing/effective/execution-targets/:key': ({ params }): EffectiveRouting => {
    const scene = scenes.need(params.key);
    return effectiveRouting(scene.taskType, scene.id);
  },

  'POST /v1/admin/model-routing/task-types/:taskType/replace': ({ params, readBody, user }): Rules =>
    replaceChain(params.taskType, null, readBody(v.object({ configs: Configs })).configs, user.id),

  'POST /v1/admin/model-routing/execution-targets/:key/replace': ({ params, readBody, user }): Rules => {
    const { taskType, configs } = readBody(SceneChain);
    return replaceChain(taskType, params.key, configs, user.id);
  },
});
