import type { LlmTraceEvent } from '#core/api/admin/traces.ts';
import type { Trace } from '../records/traces.ts';
import { sendToStaff } from '../server/hub.ts';

const send = (event: LlmTraceEvent) => sendToStaff({ type: 'LLM_TRACE_EVENT', event });

export function tellCallStarted(call: Trace): void {
  const { id: traceId, agentName, providerId, modelId, triggerType, startedAt } = call;
  const subject = { conversationId: call.conversationId, messageId: call.messageId, characterId: call.characterId };
  send({ type: 'started', traceId, agentName, providerId, modelId, triggerType, startedAt, ...subject });
}

export function tellCallEnded(call: Trace): void {
  const { inputTokens, outputTokens, totalTokens, finishReason, errorCode, errorMessage } = call;
  const end = { traceId: call.id, latencyMs: call.latencyMs, completedAt: call.completedAt, toolCalls: call.toolCalls };
  if (call.status === 'failed') send({ type: 'failed', ...end, errorCode, errorMessage });
  else send({ type: 'completed', ...end, inputTokens, outputTokens, totalTokens, finishReason });
}
