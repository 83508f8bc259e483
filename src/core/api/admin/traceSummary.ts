import { text } from '#core/lib/read.ts';
import { amount, listOf, shape } from '#core/lib/shape.ts';

/** "Recent" are the latest calls, as many as the request named. */
export const readLlmTraceSummary = shape({
  agents: listOf(shape({ agentName: text, recentCount: amount, totalCount: amount })),
  totals: shape({ totalTraces: amount, uniqueAgents: amount, recentTraces: amount }),
});
export type LlmTraceSummary = ReturnType<typeof readLlmTraceSummary>;
export type AgentTraceCount = LlmTraceSummary['agents'][number];
