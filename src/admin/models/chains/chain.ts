import type { ModelRoutingRule, RoutingConfigInput } from '#core/api/admin/modelRouting.ts';

/** A chain belongs to an execution target, or, without one, to its task type. */
export type ChainKey = Pick<ModelRoutingRule, 'taskType' | 'executionTargetKey'>;

/** An entry of the chain being edited. Its key stays with it when it moves. */
export interface ChainEntry extends RoutingConfigInput {
  key: number;
}

export const savedChain = (rules: readonly ModelRoutingRule[], chain: ChainKey): ModelRoutingRule[] =>
  rules
    .filter((rule) => rule.taskType === chain.taskType && rule.executionTargetKey === chain.executionTargetKey)
    .toSorted((a, b) => a.priority - b.priority);

let lastKey = 0;

export const toDraft = (rules: readonly ModelRoutingRule[]): ChainEntry[] =>
  rules.map((rule) => ({ ...rule, key: ++lastKey }));

export function addEntry(draft: readonly ChainEntry[]): ChainEntry[] {
  const last = draft.at(-1);
  const entry: ChainEntry = {
    key: ++lastKey,
    // Loaded priorities may be 10 and 20: with its place alone the new entry would be tried first.
    priority: Math.max(draft.length, last?.priority ?? 0) + 1,
    modelRef: '',
    routingMode: last ? 'fallback' : 'primary',
    reasoningMode: 'on',
    reasoningEffort: null,
    enabled: true,
  };
  return [...draft, entry];
}

export const changeEntry = (draft: readonly ChainEntry[], key: number, changes: Partial<ChainEntry>): ChainEntry[] =>
  draft.map((entry) => (entry.key === key ? { ...entry, ...changes } : entry));

const renumber = (draft: readonly ChainEntry[]) => draft.map((entry, index) => ({ ...entry, priority: index + 1 }));

export const removeEntry = (draft: readonly ChainEntry[], index: number): ChainEntry[] =>
  renumber(draft.toSpliced(index, 1));

export const moveEntry = (draft: readonly ChainEntry[], from: number, to: number): ChainEntry[] =>
  renumber(draft.toSpliced(from, 1).toSpliced(to, 0, ...draft.slice(from, from + 1)));

export const toConfigs = (draft: readonly ChainEntry[]): RoutingConfigInput[] =>
  draft.map(({ modelRef, routingMode, reasoningMode, reasoningEffort, priority, enabled }) => ({
    modelRef,
    routingMode,
    reasoningMode,
    reasoningEffort: reasoningMode === 'off' ? null : reasoningEffort,
    priority,
    enabled,
  }));
