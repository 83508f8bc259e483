import * as v from 'valibot';
import type { DashboardMetricDetail, DashboardMetricKey, DashboardOperations } from '#core/api/admin/dashboard.ts';
import { devices } from '../../../../records/devices.ts';
import { inviteChannels } from '../../../../records/invites.ts';
import { numberedPage } from '../../../../server/paging.ts';
import { staffRoutes } from '../../../../server/router.ts';
import type { Activity } from './activity.ts';
import { compositionOf, hourlyOnlineOf, kpisOf, onlineTrendOf, topAgentsOf, weeklyFrequencyOf } from './figures.ts';
import { metrics } from './metrics.ts';
import { readScope, retentionOf, scopeParams, type ScopeQuery } from './scope.ts';
import { userRow } from './userRow.ts';

const MetricKey = v.custom<DashboardMetricKey>(
  (key) => typeof key === 'string' && Object.hasOwn(metrics, key),
  'No such metric.',
);

const pageAt = <Row>(rows: readonly Row[], { offset, limit }: ScopeQuery) =>
  numberedPage(rows, { page: Math.floor(offset / limit) + 1, pageSize: limit });

const lastCame = ({ visits }: Activity): string => visits.at(-1)?.startedAt ?? '';

export const dashboardRoutes = staffRoutes({
  'GET /v1/admin/dashboard/operations': ({ readQuery }): DashboardOperations => {
    const query = readQuery(v.object(scopeParams));
    const scope = readScope(query);
    const latestFirst = scope.ever.toSorted((a, b) => lastCame(b).localeCompare(lastCame(a)));
    const { data, pagination } = pageAt(latestFirst, query);
    return {
      kpis: kpisOf(scope),
      retention: [1, 7].map((nth) => {
        const { cohort, ...figures } = retentionOf(scope, nth);
        return { key: `d${nth}`, ...figures };
      }),
      filters: { days: scope.days.length },
      onlineTrend: onlineTrendOf(scope),
      activityComposition: compositionOf(scope),
      hourlyOnline: hourlyOnlineOf(scope),
      weeklyFrequency: weeklyFrequencyOf(scope),
      topAgents: topAgentsOf(scope),
      userRows: data.map((activity) => userRow(activity, scope.days)),
      pagination,
      filterOptions: {
        platforms: [...new Set(devices.all().map(({ platform }) => platform))],
        inviteChannels: inviteChannels.all().map(({ id, name }) => ({ id, name })),
      },
    };
  },

  'GET /v1/admin/dashboard/operations/detail': ({ readQuery }): DashboardMetricDetail => {
    const { metric, ...query } = readQuery(v.object({ metric: MetricKey, ...scopeParams }));
    const detail = metrics[metric](readScope(query));
    const { data: rows, pagination } = pageAt(detail.rows, query);
    return { ...detail, rows, pagination };
  },
});
