import * as v from 'valibot';
import { context, now, timeText, within } from '../../server/context.ts';
import { startOfDay, today } from '../../server/days.ts';
import { sum } from '../../server/lists.ts';
import { nonEmptyText, wholeNumber } from '../../server/schemas.ts';
import { collection } from '../../server/store.ts';
import { tokensOf, type Trace, tracesSince } from '../traces.ts';
import { modelRefOf, models } from './providers.ts';

export const QuotaPolicyFields = v.object({
  agentKey: nonEmptyText('请填写 Agent Key'),
  scope: v.picklist(['global', 'user', 'character']),
  scopeId: v.nullish(v.string(), null),
  period: v.picklist(['minute', 'hour', 'day', 'month']),
  tokenLimit: v.nullish(wholeNumber, null),
  costLimitCny: v.nullish(v.pipe(v.number(), v.minValue(0)), null),
  callLimit: v.nullish(wholeNumber, null),
  enabled: v.boolean(),
});

type QuotaPolicy = v.InferOutput<typeof QuotaPolicyFields> & { id: string };

export const quotaPolicies = collection<QuotaPolicy>('quota-policies');

export const QUOTA_EXCEEDED = 'AGENT_QUOTA_EXCEEDED';

/** Days and months are those of this machine's calendar for everybody; minutes and hours are counted back from now. */
function startOfPeriod(period: QuotaPolicy['period']): string {
  if (period === 'minute' || period === 'hour') return timeText(now() - (period === 'hour' ? 3_600_000 : 60_000));
  return within({ ...context(), timeZone: undefined }, () =>
    timeText(startOfDay(period === 'day' ? today() : `${today().slice(0, 8)}01`)),
  );
}

/** A call that was refused has used nothing. */
export const callsInPeriod = (period: QuotaPolicy['period']): Trace[] =>
  tracesSince(startOfPeriod(period)).filter(({ errorCode }) => errorCode !== QUOTA_EXCEEDED);

/** In yuan. The providers' prices are for a million tokens. */
export function costOf(calls: readonly Trace[]): number {
  const prices = new Map(models.all().map((model) => [modelRefOf(model), model.commercials.pricing[0]]));
  const costs = calls.map(({ providerId, modelId, inputTokens, outputTokens }) => {
    const { inputPrice, outputPrice } = prices.get(`${providerId}/${modelId}`) ?? {};
    return (inputTokens ?? 0) * Number(inputPrice ?? 0) + (outputTokens ?? 0) * Number(outputPrice ?? 0);
  });
  return sum(costs) / 1_000_000;
}

const covers = ({ agentKey, scope, scopeId }: QuotaPolicy, call: Trace) =>
  agentKey === call.agentName &&
  (scope === 'global' || scopeId === (scope === 'user' ? call.userId : call.characterId));

function isUsedUp(policy: QuotaPolicy): boolean {
  const calls = callsInPeriod(policy.period).filter((call) => covers(policy, call));
  return (
    calls.length >= (policy.callLimit ?? Infinity) ||
    tokensOf(calls) >= (policy.tokenLimit ?? Infinity) ||
    costOf(calls) >= (policy.costLimitCny ?? Infinity)
  );
}

export const exceedsQuota = (call: Trace): boolean =>
  quotaPolicies.all().some((policy) => policy.enabled && covers(policy, call) && isUsedUp(policy));
