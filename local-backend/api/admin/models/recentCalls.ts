import * as v from 'valibot';
import { tokensOf, type Trace, tracesSince } from '../../../records/traces.ts';
import { sum } from '../../../server/lists.ts';
import { queryNumber } from '../../../server/schemas.ts';
import { daysAgo } from '../../../server/windows.ts';

export const Period = v.object({ days: v.optional(v.pipe(queryNumber, v.minValue(1), v.maxValue(3650)), '30') });

/** The model calls of the last days, oldest first. */
export const recentCalls = (days: number): Trace[] => tracesSince(daysAgo(days));

export const usageOf = (calls: readonly Trace[]) => ({
  callCount: calls.length,
  totalTokens: tokensOf(calls),
  inputTokens: sum(calls.map((call) => call.inputTokens ?? 0)),
  outputTokens: sum(calls.map((call) => call.outputTokens ?? 0)),
});
