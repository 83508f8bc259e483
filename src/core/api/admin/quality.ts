import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, listOf, shape } from '#core/lib/shape.ts';

export const readQualitySummary = shape({
  totalAiMessages: numberOrZero,
  annotatedMessages: numberOrZero,
  verdictCounts: shape({ bad: numberOrZero, needs_fix: numberOrZero }),
  tuningSessionCount: numberOrZero,
});
export type QualitySummary = ReturnType<typeof readQualitySummary>;

export const readAgentHeatmapRow = shape({
  agentName: text,
  traceCount: numberOrZero,
  annotated: numberOrZero,
  good: numberOrZero,
  acceptable: numberOrZero,
  needsFix: numberOrZero,
  bad: numberOrZero,
  goodRate: numberOrZero,
});
export type AgentHeatmapRow = ReturnType<typeof readAgentHeatmapRow>;

const readTuningAttempt = shape({
  attemptId: text,
  createdAt: text,
  verdict: nonEmptyText,
  promptSource: text,
  providerIdOverride: text,
  modelIdOverride: text,
  systemPromptOverride: text,
  note: text,
});
export type TuningAttempt = ReturnType<typeof readTuningAttempt>;

export const readTuningSession = shape({
  sessionId: text,
  agentName: text,
  updatedAt: text,
  conversationId: nonEmptyText,
  baseTraceId: text,
  base: shape({ providerId: text, modelId: text }),
  attempts: listOf(readTuningAttempt),
});
export type TuningSession = ReturnType<typeof readTuningSession>;
