import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { formatCount } from '#admin/frame/formats.ts';
import { LlmTraceDetailDrawer } from '#admin/frame/traces/LlmTraceDetailDrawer.tsx';
import { AdminBadge, type AdminBadgeVariant } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { RefreshButton } from '#admin/frame/widgets/RefreshButton.tsx';
import { APP_ERROR_COLUMNS, LLM_ERROR_COLUMNS } from './errorColumns.tsx';
import { AppErrorFilterBar, LlmErrorFilterBar } from './errorFilterBars.tsx';
import { ErrorList } from './ErrorList.tsx';
import { useAdminErrorMonitorStats } from './errorQueries.ts';
import { ErrorStats } from './ErrorStats.tsx';
import { SystemErrorDetailPanel } from './SystemErrorDetailPanel.tsx';
import { type ErrorTab, useErrorMonitor } from './useErrorMonitor.ts';

const RANGE_OPTIONS = [
  { value: '1', label: '今日' },
  { value: '7', label: '近 7 天' },
  { value: '30', label: '近 30 天' },
];

const tabChoice = (value: ErrorTab, label: string, variant: AdminBadgeVariant, total = 0) => ({
  value,
  testId: `em-tab-${value}`,
  label: (
    <>
      {label}
      {total > 0 && <AdminBadge variant={variant}>{formatCount(total)}</AdminBadge>}
    </>
  ),
});

export function AdminErrorMonitor() {
  const [days, setDays] = useState(30);
  const [traceId, setTraceId] = useState<string | null>(null);
  const stats = useAdminErrorMonitorStats(days);
  const { tab, llmList, llmErrors, appList, appErrors, ...monitor } = useErrorMonitor();

  function refresh() {
    void stats.refetch();
    void (tab === 'llm' ? llmErrors : appErrors).refetch();
  }

  return (
    <AdminPage
      testId="em"
      title="错误监控"
      leading={<TriangleAlert className="text-destructive size-5 shrink-0" />}
      description={`统计近 ${days} 天，系统保留最近 30 天原始记录`}
      actions={
        <>
          <span className="text-muted text-xs">统计范围</span>
          <AdminSelect
            testId="em-days-select"
            aria-label="统计范围"
            value={String(days)}
            options={RANGE_OPTIONS}
            onValueChange={(value) => setDays(Number(value))}
          />
          <RefreshButton
            variant="ghost"
            data-testid="em-refresh-btn"
            isFetching={llmErrors.isFetching || appErrors.isFetching}
            onClick={refresh}
          />
        </>
      }
    >
      <ErrorStats
        query={stats}
        days={days}
        category={llmList.filters.category}
        onCategoryClick={monitor.toggleCategory}
      />
      <AdminChoiceButtons<ErrorTab>
        label="错误类型"
        value={tab}
        onChange={monitor.chooseTab}
        choices={[
          tabChoice('llm', 'LLM 调用失败', 'destructive', llmErrors.data?.pagination.total),
          tabChoice('app', '系统错误', 'warning', appErrors.data?.pagination.total),
        ]}
        className="self-start"
      />
      {tab === 'llm' && (
        <>
          <LlmErrorFilterBar {...llmList} />
          <ErrorList
            query={llmErrors}
            paging={llmList}
            columns={LLM_ERROR_COLUMNS}
            onOpen={setTraceId}
            loadingText="正在加载 LLM 调用失败记录..."
          />
        </>
      )}
      {tab === 'app' && (
        <>
          <AppErrorFilterBar {...appList} />
          <ErrorList
            query={appErrors}
            paging={appList}
            columns={APP_ERROR_COLUMNS}
            onOpen={monitor.showError}
            loadingText="正在加载系统错误记录..."
          />
        </>
      )}
      <LlmTraceDetailDrawer traceId={traceId} isOpen={traceId !== null} onClose={() => setTraceId(null)} />
      <SystemErrorDetailPanel error={monitor.openError} onClose={monitor.closeError} />
    </AdminPage>
  );
}
