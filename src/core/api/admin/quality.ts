import { filledText, text } from '#core/lib/read.ts';
import { amount, listOf, shape } from '#core/lib/shape.ts';

export const readQualitySummary = shape({
  totalAiMessages: amount,
  annotatedMessages: amount,
  verdictCounts: shape({ bad: amount, needs_fix: amount }),
  tuningSessionCount: amount,
});
export type QualitySummary = ReturnType<typeof readQualitySummary>;

export const readAgentHeatmapRow = shape({
  agentName: text,
  traceCount: amount,
  annotated: amount,
  good: amount,
  acceptable: amount,
  needsFix: amount,
  bad: amount,
  goodRate: amount,
});
export type AgentHeatmapRow = ReturnType<typeof readAgentHeatmapRow>;

const readTuningAttempt = shape({
  attemptId: text,
  createdAt: text,
  verdict: filledText,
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
  conversationId: filledText,
  baseTraceId: text,
  base: shape({ providerId: text, modelId: text }),
  attempts: listOf(readTuningAttempt),
});
export type TuningSession = ReturnType<typeof readTuningSession>;
