import * as v from 'valibot';
import { type Trace, traces } from '../../../records/traces.ts';
import { now, timeText } from '../../../server/context.ts';
import { sum } from '../../../server/lists.ts';
import { queryNumber } from '../../../server/schemas.ts';

const DAY = 24 * 60 * 60 * 1000;

export const Period = v.object({ days: v.optional(v.pipe(queryNumber, v.minValue(1), v.maxValue(3650)), '30') });

/** The model calls of the last days, oldest first. */
export function recentCalls(days: number): Trace[] {
  const since = timeText(now() - days * DAY);
  return traces.all().filter(({ startedAt }) => startedAt >= since);
}

export const usageOf = (calls: readonly Trace[]) => ({
  callCount: calls.length,
  totalTokens: sum(calls.map((call) => call.totalTokens ?? 0)),
  inputTokens: sum(calls.map((call) => call.inputTokens ?? 0)),
  outputTokens: sum(calls.map((call) => call.outputTokens ?? 0)),
});
