import type { LlmTraceDetail, LlmTraceRecord } from '#core/api/admin/traces.ts';
import { say } from '../server/context.ts';
import { collection } from '../server/store.ts';
import { users } from '../server/users.ts';
import { characters } from './characters.ts';

export const errorCategories = ['parse', 'provider', 'timeout', 'config', 'interrupted', 'other'] as const;

/** One call to a model. Token counts are estimates. */
export interface Trace extends Omit<LlmTraceRecord, 'characterName' | 'userLabel'> {
  executionTargetKey: string;
  /** Whom the call served. */
  userId?: string;
  /** The user's package, where that named the model. */
  packageId?: string;
  promptVersion?: string;
  errorCategory?: (typeof errorCategories)[number];
  /** Of a call that draws. */
  imageCount?: number;
}

/** What was sent and what came back, under the id of the trace. Old calls have lost theirs. */
interface TraceSnapshots extends Pick<LlmTraceDetail, 'promptSnapshot' | 'responseSnapshot'> {
  id: string;
}

/** Oldest first. */
export const traces = collection<Trace>('traces', (trace) => trace.userId ?? '', { isEssential: true });
export const traceSnapshots = collection<TraceSnapshots>('trace-snapshots', undefined, {
  bounds: { entries: 3000, bytes: 50_000_000 },
  isEssential: true,
});

export const tracesSince = (time: string): Trace[] => traces.all().filter(({ startedAt }) => startedAt >= time);

export const tokensOf = (calls: readonly Trace[]): number =>
  calls.reduce((total, call) => total + (call.totalTokens ?? 0), 0);

export const tokensUsedBy = (userId: string): number => tokensOf(traces.of(userId));

export function traceView({
  userId,
  packageId,
  promptVersion,
  errorCategory,
  imageCount,
  ...fields
}: Trace): LlmTraceRecord {
  const user = users.get(userId);
  const character = characters.get(fields.characterId);
  return {
    ...fields,
    userLabel: user ? say(user.nickname) : null,
    characterName: character ? say(character.name) : null,
  };
}

export function traceDetail(trace: Trace): LlmTraceDetail {
  const view = traceView(trace);
  const { userLabel = null, characterName = null, conversationId = null, messageId = null } = view;
  const { promptSnapshot = null, responseSnapshot = null } = traceSnapshots.get(trace.id) ?? {};
  return {
    trace: { ...view, promptVersion: trace.promptVersion },
    related: { userLabel, characterName, conversationId, messageId },
    promptSnapshot,
    responseSnapshot,
    requestBody: promptSnapshot && {
      model: trace.modelId,
      stream: true,
      messages: [{ role: 'system', content: promptSnapshot.systemPrompt }, ...promptSnapshot.messages],
    },
    proactiveContext: null,
  };
}
