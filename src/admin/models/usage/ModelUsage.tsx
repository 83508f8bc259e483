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

const modelColumns = (texts: UsageTexts): AdminColumn<ModelUsageRow>[] => [
  {
    id: 'model',
    header: texts.col_model,
    cell: ({ modelId, providerId, isUserModel }) => (
      <TwoLines
        first={
          <>
            {shortModelName(modelId)}{' '}
            <AdminBadge variant={isUserModel ? 'accent' : 'success'}>
              {isUserModel ? texts.type_user : texts.type_system}
            </AdminBadge>
          </>
        }
        second={providerId}
      />
    ),
  },
  figureColumn(texts.col_calls, (row) => formatCount(row.callCount)),
  figureColumn(texts.col_tokens, (row) => formatCompactCount(row.totalTokens), 'sm'),
  figureColumn(texts.col_avg_latency, (row) => formatLatency(row.avgLatencyMs), 'md'),
  figureColumn(texts.col_users, (row) => formatCount(row.uniqueUsers), 'lg'),
  figureColumn(texts.col_failed, ({ failedCount, callCount }) => (
    <Failures count={failedCount}>{formatPercent(callCount && failedCount / callCount)}</Failures>
  )),
];

const userColumns = (texts: UsageTexts): AdminColumn<UserUsageRow>[] => [
  { id: 'user', header: texts.col_user, cell: (row) => <TwoLines first={row.userLabel} second={row.userId} /> },
  figureColumn(texts.col_configs, (row) => formatCount(row.configCount)),
  figureColumn(texts.col_calls, (row) => formatCount(row.callCount)),
  figureColumn(texts.col_total_tokens, (row) => formatCompactCount(row.totalTokens)),
];

const callsOf = (rows: readonly ModelUsageRow[]) => formatCount(totalOf(rows, (row) => row.callCount));

export function ModelUsage() {
  const texts = useI18n().admin.usage_stats_meta;
  const [days, setDays] = useState(30);
  const [modelType, setModelType] = useState('all');
  const [tab, setTab] = useState('models');
  const models = useAdminModelUsageStats({ days, modelType });
  const users = useAdminUserUsageStats({ days });
  const columns = useMemo(() => ({ models: modelColumns(texts), users: userColumns(texts) }), [texts]);

  const dayChoices = ([7, 30, 90] as const).map((value) => ({
    value,
    label: texts[`days_${value}`],
    testId: `admin-usage-days-${value}`,
  }));
  const typeChoices = (['all', 'system', 'user'] as const).map((value) => ({
    value,
    label: texts[`filter_${value}`],
    testId: `admin-usage-type-${value}`,
  }));
  const tabs = (['models', 'users'] as const).map((value) => ({
    value,
    label: texts[`tab_${value}`],
    testId: `admin-usage-tab-${value}`,
  }));
  const states = {
    loading: <AdminLoadingState message={texts.loading} />,
    empty: <AdminEmptyState title={texts.no_data} />,
  };
  const rows = models.data ?? [];

  return (
    <AdminPage
      testId="admin-usage"
      title={texts.title}
      description={texts.subtitle}
      actions={
        <>
          <AdminChoiceButtons<number> label="统计周期" choices={dayChoices} value={days} onChange={setDays} />
          <AdminChoiceButtons<string>
            label={texts.col_model}
            choices={typeChoices}
            value={modelType}
            onChange={setModelType}
          />
          <RefreshButton
            data-testid="admin-usage-refresh"
            {...refreshing(models, users)}
            disabled={models.isLoading || users.isLoading}
          >
            {texts.refresh}
          </RefreshButton>
        </>
      }
    >
      {/* The cards show the models' figures on either tab. */}
      {tab === 'users' && <AdminRefetchError query={models} />}
      {rows.length > 0 && (
        <AdminStatGrid>
          <AdminStatCard title={texts.total_calls} value={callsOf(rows)} />
          <AdminStatCard
            title={texts.total_tokens}
            value={formatCompactCount(totalOf(rows, (row) => row.totalTokens))}
          />
          <AdminStatCard title={texts.system_calls} value={callsOf(rows.filter((row) => !row.isUserModel))} />
          <AdminStatCard title={texts.user_calls} value={callsOf(rows.filter((row) => row.isUserModel))} />
        </AdminStatGrid>
      )}
      <AdminChoiceButtons<string>
        label={texts.title}
        choices={tabs}
        value={tab}
        onChange={setTab}
        className="self-start"
      />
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
