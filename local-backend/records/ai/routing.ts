import type { ModelChoice } from '#core/api/admin/modelRouting.ts';
import type { Stamps } from '../../server/crud.ts';
import { collection } from '../../server/store.ts';
import { selectedPackageItem } from './packages.ts';
import { providerOf, usableModel, type Model, type Provider } from './providers.ts';
import { scenes } from './registry.ts';

export interface RoutingRule extends Stamps, ModelChoice {
  taskType: string;
  /** Null in the chain of the task type itself. */
  executionTargetKey: string | null;
  priority: number;
  routingMode: 'primary' | 'fallback';
  enabled: boolean;
  conditions: object;
  createdBy: string | null;
}

export const routingRules = collection<RoutingRule>('routing-rules');

export interface RoutedModel {
  provider: Provider;
  model: Model;
  routingMode: RoutingRule['routingMode'];
  source: 'package' | 'scene' | 'taskType';
}

/** The stored rules of one chain, in their order. */
export const rulesOf = (taskType: string, sceneKey: string | null): RoutingRule[] =>
  routingRules
    .all()
    .filter((rule) => rule.taskType === taskType && rule.executionTargetKey === sceneKey)
    .toSorted((a, b) => a.priority - b.priority);

/** The models that would be tried, in their order. A scene without a usable rule inherits its task type's chain. */
export function effectiveChain(taskType: string, sceneKey: string | null): RoutedModel[] {
  const chain = rulesOf(taskType, sceneKey).flatMap(({ enabled, modelRef, routingMode }): RoutedModel[] => {
    const model = enabled ? usableModel(modelRef) : undefined;
    return model ? [{ provider: providerOf(model), model, routingMode, source: sceneKey ? 'scene' : 'taskType' }] : [];
  });
  return chain.length === 0 && sceneKey ? effectiveChain(taskType, null) : chain;
}

/** The model that serves a scene now: that of the package which the user chose, else the first of the chain. */
export function effectiveModel(sceneKey: string, userId?: string): RoutedModel | undefined {
  const item = userId ? selectedPackageItem(userId, sceneKey) : undefined;
  const model = item && usableModel(item.modelRef);
  if (model) return { provider: providerOf(model), model, routingMode: 'primary', source: 'package' };
  return effectiveChain(scenes.need(sceneKey).taskType, sceneKey)[0];
}
