import { nonEmptyText, numberOrNull, text } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

const calls = { callCount: numberOrZero, totalTokens: numberOrZero };

export const readModelUsageRow = shape({
  ...calls,
  providerId: text,
  modelId: text,
  isUserModel: flag,
  failedCount: numberOrZero,
  avgLatencyMs: numberOrZero,
  uniqueUsers: numberOrZero,
});
export type ModelUsageRow = ReturnType<typeof readModelUsageRow>;

export const readUserUsageRow = shape({ ...calls, userId: text, userLabel: text, configCount: numberOrZero });
export type UserUsageRow = ReturnType<typeof readUserUsageRow>;

const readUserModelConfigSummary = shape({
  ...calls,
  userId: text,
  userLabel: text,
  customProviderCount: numberOrZero,
  selectedPackageCount: numberOrZero,
  customProviders: listOf(shape({ providerId: text, providerName: text, modelName: text, baseUrl: text })),
  selectedPackages: listOf(shape({ executionTargetKey: text, packageId: text, packageName: text })),
});
export type UserModelConfigSummary = ReturnType<typeof readUserModelConfigSummary>;

export const readUserModelConfigAnalytics = shape({
  users: listOf(readUserModelConfigSummary),
  customProviders: listOf(
    shape({ providerId: text, providerName: nonEmptyText, userCount: numberOrZero, configCount: numberOrZero }),
  ),
  packages: listOf(
    shape({
      packageId: text,
      packageName: text,
      userCount: numberOrZero,
      selectionCount: numberOrZero,
      totalTokens: numberOrZero,
    }),
  ),
  scenes: listOf(shape({ ...calls, executionTargetKey: text, source: text })),
});
export type UserModelConfigAnalytics = ReturnType<typeof readUserModelConfigAnalytics>;

const outcomes = { callsTotal: numberOrZero, callsFailed: numberOrZero };

export const readAgentAnalyticsItem = shape({
  ...outcomes,
  agentName: text,
  executionTargetKey: nonEmptyText,
  callsCompleted: numberOrZero,
  latencyP50: numberOrNull,
  latencyP95: numberOrNull,
  tokensTotal: numberOrZero,
});
export type AgentAnalyticsItem = ReturnType<typeof readAgentAnalyticsItem>;

export const readAgentTimeseries = shape({
  granularity: text,
  series: listOf(shape({ ...outcomes, bucket: text, latencyP95: numberOrNull })),
  modelDistribution: listOf(
    shape({ ...outcomes, providerId: text, modelId: text, latencyAvg: numberOrNull, tokensTotal: numberOrZero }),
  ),
  errorTop: listOf(shape({ errorCode: nonEmptyText, count: numberOrZero })),
});
export type AgentTimeseries = ReturnType<typeof readAgentTimeseries>;
