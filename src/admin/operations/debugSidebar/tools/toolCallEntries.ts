import type { LlmTraceRecord, LlmTraceToolCall } from '#core/api/admin/traces.ts';
import { newestFirst } from '../liveTraces.ts';

export interface ToolCallEntry {
  id: string;
  toolName: string;
  status: 'running' | 'completed' | 'failed';
  latencyMs: number | null;
  startedAt: string;
  traceId: string;
  input: unknown;
  output: unknown;
  errorMessage: string | null;
}

/** An output of null is an answer too. */
function statusOf({ error, output }: LlmTraceToolCall): ToolCallEntry['status'] {
  if (error) return 'failed';
  return output === undefined ? 'running' : 'completed';
}

const entriesOf = ({ id: traceId, startedAt, toolCalls = [] }: LlmTraceRecord): ToolCallEntry[] =>
  toolCalls.map((call) => ({
    id: call.id,
    toolName: call.name,
    status: statusOf(call),
    latencyMs: call.latencyMs ?? null,
    startedAt: call.startedAt ?? startedAt,
    traceId,
    input: call.input,
    output: call.output ?? null,
    errorMessage: call.error ?? null,
  }));

/** Those of one conversation, or of all. */
export const toolCallEntries = (records: readonly LlmTraceRecord[], conversationId: string | null): ToolCallEntry[] =>
  records
    .filter((record) => !conversationId || record.conversationId === conversationId)
    .flatMap(entriesOf)
    .toSorted(newestFirst);
