import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import {
  readAgentAnalyticsItem,
  readAgentTimeseries,
  readModelUsageRow,
  readUserModelConfigAnalytics,
  readUserUsageRow,
} from '#core/api/admin/usage.ts';
import { inField, listOf } from '#core/lib/shape.ts';

export const useAdminModelUsageStats = adminQuery(({ days, modelType }: { days: number; modelType: string }) => ({
  key: ['admin', 'usage-stats', 'models', days, modelType],
  path: '/api/v1/admin/usage-stats/models',
  params: { days, modelType },
  read: inField('data', listOf(readModelUsageRow)),
  staleTime: 0,
}));

export const useAdminUserUsageStats = adminQuery(({ days }: { days: number }) => ({
  key: ['admin', 'usage-stats', 'users', days],
  path: '/api/v1/admin/usage-stats/users',
  params: { days },
  read: inField('data', listOf(readUserUsageRow)),
  staleTime: 0,
}));

export const useAdminModelUserConfigAnalytics = adminQuery((days: number) => ({
  key: ['admin', 'model-user-configs', 'analytics', days],
  path: '/api/v1/admin/model-user-configs/analytics',
  params: { days },
  read: readUserModelConfigAnalytics,
}));

export const useAdminAgentAnalytics = adminQuery((window: string) => ({
  key: ['admin', 'agent-analytics', 'overview', window],
  path: '/api/v1/admin/analytics/agents',
  params: { window },
  read: inField('items', listOf(readAgentAnalyticsItem)),
}));

export const useAdminAgentTimeseries = adminQuery((agentKey: string, params: { window: string }) => ({
  key: ['admin', 'agent-analytics', 'timeseries', agentKey, params],
  path: endpoint`/api/v1/admin/analytics/agents/${agentKey}/timeseries`,
  params,
  read: readAgentTimeseries,
}));
