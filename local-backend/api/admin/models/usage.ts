import * as v from 'valibot';
import type {
  ModelUsageRow,
  UserModelConfigAnalytics,
  UserModelConfigSummary,
  UserUsageRow,
} from '#core/api/admin/usage.ts';
import { modelPackages, packageSelections } from '../../../records/ai/packages.ts';
import { userProviders } from '../../../records/ai/userProviders.ts';
import { tokensOf, type Trace } from '../../../records/traces.ts';
import { say } from '../../../server/context.ts';
import { groupBy } from '../../../server/lists.ts';
import { staffRoutes } from '../../../server/router.ts';
import { type User, users } from '../../../server/users.ts';
import { averageLatency, countWithStatus, groupCallsByModel, groupCalls } from './callFigures.ts';
import { Period, recentCalls, usageOf } from './recentCalls.ts';

const providersOf = (userId: string) => userProviders.all().filter((provider) => provider.userId === userId);

/** People put keys into addresses. */
function withoutSecrets(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  return url ? url.origin + url.pathname : '';
}

function configSummaryOf(user: User, calls: readonly Trace[]): UserModelConfigSummary {
  const customProviders = providersOf(user.id).map(({ providerId, providerName, modelName, baseUrl }) => ({
    providerId,
    providerName,
    modelName,
    baseUrl: withoutSecrets(baseUrl),
  }));
  const selectedPackages = Object.entries(packageSelections.get(user.id)?.byScene ?? {}).flatMap(
    ([executionTargetKey, packageId]) => {
      const chosen = modelPackages.get(packageId);
      return chosen ? [{ executionTargetKey, packageId, packageName: say(chosen.name) }] : [];
    },
  );
  return {
    ...usageOf(calls.filter(({ userId }) => userId === user.id)),
    userId: user.id,
    userLabel: say(user.nickname),
    customProviders,
    customProviderCount: customProviders.length,
    selectedPackages,
    selectedPackageCount: selectedPackages.length,
  };
}

function configAnalyticsOf(calls: readonly Trace[]): UserModelConfigAnalytics {
  const summaries = users
    .all()
    .filter(({ id }) => packageSelections.get(id) ?? providersOf(id).length)
    .map((user) => configSummaryOf(user, calls))
    .filter((summary) => summary.customProviderCount + summary.selectedPackageCount > 0);
  const selections = summaries.flatMap(({ userId, selectedPackages }) =>
    selectedPackages.map((each) => ({ ...each, userId })),
  );
  const sourceOf = ({ packageId }: Trace) => (packageId ? 'package' : 'admin_default');
  return {
    users: summaries,
    customProviders: [...groupBy(userProviders.all(), ({ providerId }) => providerId)].map(([providerId, configs]) => ({
      providerId,
      providerName: configs[0]?.providerName ?? null,
      userCount: countUsers(configs),
      configCount: configs.length,
    })),
    packages: [...groupBy(selections, ({ packageId }) => packageId)].map(([packageId, chosen]) => ({
      packageId,
      packageName: say(modelPackages.need(packageId).name),
      userCount: countUsers(chosen),
      selectionCount: chosen.length,
      totalTokens: tokensOf(calls.filter((call) => call.packageId === packageId)),
    })),
    scenes: groupCalls(calls, (call) => `${call.executionTargetKey} ${sourceOf(call)}`).map(([first, group]) => ({
      ...usageOf(group),
      executionTargetKey: first.executionTargetKey,
      source: sourceOf(first),
    })),
  };
}

const countUsers = (rows: readonly { userId?: string }[]) => new Set(rows.flatMap(({ userId }) => userId ?? [])).size;

export const usageRoutes = staffRoutes({
  /** A user's own provider is never called here, so every model that was used is the system's. */
  'GET /v1/admin/usage-stats/models': ({ readQuery }): { data: ModelUsageRow[] } => {
    const query = readQuery(
      v.object({ ...Period.entries, modelType: v.optional(v.picklist(['all', 'system', 'user'])) }),
    );
    const calls = query.modelType === 'user' ? [] : recentCalls(query.days);
    return {
      data: groupCallsByModel(calls).map(([{ providerId, modelId }, group]) => ({
        ...usageOf(group),
        providerId,
        modelId,
        isUserModel: false,
        failedCount: countWithStatus(group, 'failed'),
        avgLatencyMs: averageLatency(group) ?? 0,
        uniqueUsers: countUsers(group),
      })),
    };
  },

  'GET /v1/admin/usage-stats/users': ({ readQuery }): { data: UserUsageRow[] } => {
    const calls = recentCalls(readQuery(Period).days);
    return {
      data: groupCalls(calls, ({ userId }) => userId).flatMap(([{ userId }, group]) => {
        const user = users.get(userId);
        if (!user) return [];
        const configCount = providersOf(user.id).length;
        return { ...usageOf(group), userId: user.id, userLabel: say(user.nickname), configCount };
      }),
    };
  },

  'GET /v1/admin/model-user-configs/analytics': ({ readQuery }) =>
    configAnalyticsOf(recentCalls(readQuery(Period).days)),
});
