import { filledText, numberOrNull, text } from '#core/lib/read.ts';
import { amount, flag, listOf, shape } from '#core/lib/shape.ts';

const calls = { callCount: amount, totalTokens: amount };

export const readModelUsageRow = shape({
  ...calls,
  providerId: text,
  modelId: text,
  isUserModel: flag,
  failedCount: amount,
  avgLatencyMs: amount,
  uniqueUsers: amount,
});
export type ModelUsageRow = ReturnType<typeof readModelUsageRow>;

export const readUserUsageRow = shape({ ...calls, userId: text, userLabel: text, configCount: amount });
export type UserUsageRow = ReturnType<typeof readUserUsageRow>;

const readUserModelConfigSummary = shape({
  ...calls,
  userId: text,
  userLabel: text,
  customProviderCount: amount,
  selectedPackageCount: amount,
  customProviders: listOf(shape({ providerId: text, providerName: text, modelName: text, baseUrl: text })),
  selectedPackages: listOf(shape({ executionTargetKey: text, packageId: text, packageName: text })),
});
export type UserModelConfigSummary = ReturnType<typeof readUserModelConfigSummary>;

export const readUserModelConfigAnalytics = shape({
  users: listOf(readUserModelConfigSummary),
  customProviders: listOf(
    shape({ providerId: text, providerName: filledText, userCount: amount, configCount: amount }),
  ),
  packages: listOf(
    shape({ packageId: text, packageName: text, userCount: amount, selectionCount: amount, totalTokens: amount }),
  ),
  scenes: listOf(shape({ ...calls, executionTargetKey: text, source: text })),
});
export type UserModelConfigAnalytics = ReturnType<typeof readUserModelConfigAnalytics>;

const outcomes = { callsTotal: amount, callsFailed: amount };

export const readAgentAnalyticsItem = shape({
  ...outcomes,
  agentName: text,
  executionTargetKey: filledText,
  callsCompleted: amount,
  latencyP50: numberOrNull,
  latencyP95: numberOrNull,
  tokensTotal: amount,
});
export type AgentAnalyticsItem = ReturnType<typeof readAgentAnalyticsItem>;

export const readAgentTimeseries = shape({
  granularity: text,
  series: listOf(shape({ ...outcomes, bucket: text, latencyP95: numberOrNull })),
  modelDistribution: listOf(
    shape({ ...outcomes, providerId: text, modelId: text, latencyAvg: numberOrNull, tokensTotal: amount }),
  ),
  errorTop: listOf(shape({ errorCode: filledText, count: amount })),
});
export type AgentTimeseries = ReturnType<typeof readAgentTimeseries>;
