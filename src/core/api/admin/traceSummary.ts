import { text } from '#core/lib/read.ts';
import { numberOrZero, listOf, shape } from '#core/lib/shape.ts';

/** "Recent" are the latest calls, as many as the request named. */
export const readLlmTraceSummary = shape({
  agents: listOf(shape({ agentName: text, recentCount: numberOrZero, totalCount: numberOrZero })),
  totals: shape({ totalTraces: numberOrZero, uniqueAgents: numberOrZero, recentTraces: numberOrZero }),
});
export type LlmTraceSummary = ReturnType<typeof readLlmTraceSummary>;
export type AgentTraceCount = LlmTraceSummary['agents'][number];
