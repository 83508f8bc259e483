import type { Trace } from '../records/traces.ts';
import { tellStaff } from '../server/hub.ts';

const tell = (event: object) => tellStaff({ type: 'LLM_TRACE_EVENT', event });

export function tellCallStarted(call: Trace): void {
  const {
    id: traceId,
    agentName,
    providerId,
    modelId,
    conversationId,
    messageId,
    characterId,
    triggerType,
    startedAt,
  } = call;
  tell({
    type: 'started',
    traceId,
    agentName,
    providerId,
    modelId,
    conversationId,
    messageId,
    characterId,
    triggerType,
    startedAt,
  });
}

export function tellCallEnded(call: Trace): void {
  const { id: traceId, status: type, latencyMs, completedAt, toolCalls } = call;
  const { inputTokens, outputTokens, totalTokens, finishReason, errorCode, errorMessage } = call;
  const outcome =
    type === 'failed' ? { errorCode, errorMessage } : { inputTokens, outputTokens, totalTokens, finishReason };
  tell({ type, traceId, latencyMs, completedAt, toolCalls, ...outcome });
}
