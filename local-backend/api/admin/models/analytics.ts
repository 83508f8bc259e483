import * as v from 'valibot';
import type { AgentAnalyticsItem, AgentTimeseries } from '#core/api/admin/usage.ts';
import { tokensOf, type Trace, tracesSince } from '../../../records/traces.ts';
import { now, timeText } from '../../../server/context.ts';
import { groupBy } from '../../../server/lists.ts';
import { staffRoutes } from '../../../server/router.ts';
import { startOfWindow, windowParam } from '../../../server/windows.ts';
import { averageLatency, countWithStatus, latencyPercentile, groupCallsByModel, groupCalls } from './callFigures.ts';

const WindowQuery = v.object({ window: windowParam('24h') });

const MINUTE = 60_000;
const bucketSizes = {
  '1h': { granularity: '5 分钟', ms: 5 * MINUTE, count: 12 },
  '24h': { granularity: '小时', ms: 60 * MINUTE, count: 24 },
  '7d': { granularity: '6 小时', ms: 6 * 60 * MINUTE, count: 28 },
  '30d': { granularity: '天', ms: 24 * 60 * MINUTE, count: 30 },
};

const outcomesOf = (calls: readonly Trace[]) => ({
  callsTotal: calls.length,
  callsFailed: countWithStatus(calls, 'failed'),
});

export const analyticsRoutes = staffRoutes({
  'GET /v1/admin/analytics/agents': ({ readQuery }): { items: AgentAnalyticsItem[] } => {
    const calls = tracesSince(startOfWindow(readQuery(WindowQuery).window));
    const groups = groupCalls(calls, ({ agentName, executionTargetKey }) => `${agentName} ${executionTargetKey}`);
    return {
      items: groups.map(([{ agentName, executionTargetKey }, group]) => ({
        ...outcomesOf(group),
        agentName,
        executionTargetKey,
        callsCompleted: countWithStatus(group, 'completed'),
        latencyP50: latencyPercentile(group, 0.5),
        latencyP95: latencyPercentile(group, 0.95),
        tokensTotal: tokensOf(group),
      })),
    };
  },

  'GET /v1/admin/analytics/agents/:name/timeseries': ({ params, readQuery }): AgentTimeseries => {
    const { window } = readQuery(WindowQuery);
    const { granularity, ms, count } = bucketSizes[window === 'all' ? '30d' : window];
    const start = now() - count * ms;
    const calls = tracesSince(timeText(start)).filter(({ agentName }) => agentName === params.name);
    const buckets = groupBy(calls, ({ startedAt }) =>
      Math.min(count - 1, Math.floor((Date.parse(startedAt) - start) / ms)),
    );
    const failures = calls.filter(({ status }) => status === 'failed');
    return {
      granularity,
      series: Array.from({ length: count }, (_, index) => {
        const group = buckets.get(index) ?? [];
        return {
          ...outcomesOf(group),
          bucket: timeText(start + index * ms),
          latencyP95: latencyPercentile(group, 0.95),
        };
      }),
      modelDistribution: groupCallsByModel(calls).map(([{ providerId, modelId }, group]) => ({
        ...outcomesOf(group),
        providerId,
        modelId,
        latencyAvg: averageLatency(group),
        tokensTotal: tokensOf(group),
      })),
      errorTop: groupCalls(failures, ({ errorCode }) => errorCode).map(([{ errorCode = null }, group]) => ({
        errorCode,
        count: group.length,
      })),
    };
  },
});
