import { useMemo, useState } from 'react';
import { formatCount, formatLatency, formatPercent } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState, AdminRefetchError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminStatCard, AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { ModelUsageRow, UserUsageRow } from '#core/api/admin/usage.ts';
import { type Dictionary, useI18n } from '#shell/i18n/useI18n.ts';
import { Failures, figureColumn, FigureTable, formatCompactCount, shortModelName, totalOf } from './figures.tsx';
import { useAdminModelUsageStats, useAdminUserUsageStats } from './usageQueries.ts';

type UsageTexts = Dictionary['admin']['usage_stats_meta'];

const modelColumns = (t: UsageTexts): AdminColumn<ModelUsageRow>[] => [
  {
    id: 'model',
    header: t.col_model,
    cell: ({ modelId, providerId, isUserModel }) => (
      <TwoLines
        first={
          <>
            {shortModelName(modelId)}{' '}
            <AdminBadge variant={isUserModel ? 'accent' : 'success'}>
              {isUserModel ? t.type_user : t.type_system}
            </AdminBadge>
          </>
        }
        second={providerId}
      />
    ),
  },
  figureColumn(t.col_calls, (row) => formatCount(row.callCount)),
  figureColumn(t.col_tokens, (row) => formatCompactCount(row.totalTokens), 'sm'),
  figureColumn(t.col_avg_latency, (row) => formatLatency(row.avgLatencyMs), 'md'),
  figureColumn(t.col_users, (row) => formatCount(row.uniqueUsers), 'lg'),
  figureColumn(t.col_failed, ({ failedCount, callCount }) => (
    <Failures count={failedCount}>{formatPercent(callCount && failedCount / callCount)}</Failures>
  )),
];

const userColumns = (t: UsageTexts): AdminColumn<UserUsageRow>[] => [
  { id: 'user', header: t.col_user, cell: (row) => <TwoLines first={row.userLabel} second={row.userId} /> },
  figureColumn(t.col_configs, (row) => formatCount(row.configCount)),
  figureColumn(t.col_calls, (row) => formatCount(row.callCount)),
  figureColumn(t.col_total_tokens, (row) => formatCompactCount(row.totalTokens)),
];

const callsOf = (rows: readonly ModelUsageRow[]) => formatCount(totalOf(rows, (row) => row.callCount));

export function ModelUsage() {
  const t = useI18n().admin.usage_stats_meta;
  const [days, setDays] = useState(30);
  const [modelType, setModelType] = useState('all');
  const [tab, setTab] = useState('models');
  const models = useAdminModelUsageStats({ days, modelType });
  const users = useAdminUserUsageStats({ days });
  const columns = useMemo(() => ({ models: modelColumns(t), users: userColumns(t) }), [t]);

  const dayChoices = ([7, 30, 90] as const).map((value) => ({
    value,
    label: t[`days_${value}`],
    testId: `admin-usage-days-${value}`,
  }));
  const typeChoices = (['all', 'system', 'user'] as const).map((value) => ({
    value,
    label: t[`filter_${value}`],
    testId: `admin-usage-type-${value}`,
  }));
  const tabs = (['models', 'users'] as const).map((value) => ({
    value,
    label: t[`tab_${value}`],
    testId: `admin-usage-tab-${value}`,
  }));
  const states = { loading: <AdminLoadingState message={t.loading} />, empty: <AdminEmptyState title={t.no_data} /> };
  const rows = models.data ?? [];

  return (
    <AdminPage
      testId="admin-usage"
      title={t.title}
      description={t.subtitle}
      actions={
        <>
          <AdminChoiceButtons<number> label="统计周期" choices={dayChoices} value={days} onChange={setDays} />
          <AdminChoiceButtons<string>
            label={t.col_model}
            choices={typeChoices}
            value={modelType}
            onChange={setModelType}
          />
          <RefreshButton
            data-testid="admin-usage-refresh"
            {...refreshing(models, users)}
            disabled={models.isLoading || users.isLoading}
          >
            {t.refresh}
          </RefreshButton>
        </>
      }
    >
      <AdminRefetchError query={models.isRefetchError ? models : users} />
      {rows.length > 0 && (
        <AdminStatGrid>
          <AdminStatCard title={t.total_calls} value={callsOf(rows)} />
          <AdminStatCard title={t.total_tokens} value={formatCompactCount(totalOf(rows, (row) => row.totalTokens))} />
          <AdminStatCard title={t.system_calls} value={callsOf(rows.filter((row) => !row.isUserModel))} />
          <AdminStatCard title={t.user_calls} value={callsOf(rows.filter((row) => row.isUserModel))} />
        </AdminStatGrid>
      )}
      <AdminChoiceButtons<string> label={t.title} choices={tabs} value={tab} onChange={setTab} className="self-start" />
      {tab === 'models' ? (
        <div data-testid="admin-usage-models-panel">
          <AdminQueryState query={models} {...states}>
            {(list) => <FigureTable rows={list} columns={columns.models} />}
          </AdminQueryState>
        </div>
      ) : (
        <div data-testid="admin-usage-users-panel">
          <AdminQueryState query={users} {...states}>
            {(list) => <FigureTable rows={list} columns={columns.users} />}
          </AdminQueryState>
        </div>
      )}
    </AdminPage>
  );
}
