import { Download, Gauge } from 'lucide-react';
import { useState } from 'react';
import { formatPercent } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { KpiCard } from '#admin/frame/widgets/KpiCard.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { AgentHeatmapRow, QualitySummary } from '#core/api/admin/quality.ts';
import { useAgentHeatmap, useExportQualityMarkdown, useQualitySummary, useTuningSessions } from './qualityQueries.ts';
import { TuningSessionRow } from './TuningSessionRow.tsx';

const QUALITY_WINDOWS = [
  { value: '24h', label: '24 小时' },
  { value: '7d', label: '7 天' },
  { value: '30d', label: '30 天' },
  { value: 'all', label: '全部' },
].map((choice) => ({ ...choice, testId: `admin-quality-window-${choice.value}` }));

const countColumn = (
  id: Exclude<keyof AgentHeatmapRow, 'agentName'>,
  header: string,
  className?: string,
): AdminColumn<AgentHeatmapRow> => ({
  id,
  header,
  className,
  align: 'right',
  cell: (row) => row[id],
});

const columns: AdminColumn<AgentHeatmapRow>[] = [
  {
    id: 'agent',
    header: 'agent',
    className: 'font-mono',
    cell: ({ agentName }) => <span data-testid={`admin-quality-heatmap-row-${agentName}`}>{agentName}</span>,
  },
  countColumn('traceCount', 'trace'),
  countColumn('annotated', '已标'),
  countColumn('good', '好', 'text-success'),
  countColumn('acceptable', '可接受', 'text-tone-info'),
  countColumn('needsFix', '需修复', 'text-warning'),
  countColumn('bad', '坏', 'text-destructive'),
  {
    id: 'goodRate',
    header: '好率',
    align: 'right',
    cell: (row) => (row.annotated ? formatPercent(row.goodRate, 0) : '—'),
  },
];

export function AdminQualityDashboard() {
  const [window, setWindow] = useState('7d');
  const summary = useQualitySummary(window);
  const heatmap = useAgentHeatmap(window);
  const sessions = useTuningSessions(window);
  const exportReport = useExportQualityMarkdown();
  const table = useAdminTable({ data: heatmap.data, columns });

  return (
    <div data-testid="admin-quality-dashboard">
      <AdminPage
        testId="admin-quality"
        title="调优看板"
        description="汇总 AI 回复标注、agent 热图与调优会话"
        leading={<Gauge className="text-success size-5 shrink-0" />}
        actions={
          <>
            <AdminChoiceButtons label="时间窗" choices={QUALITY_WINDOWS} value={window} onChange={setWindow} />
            <RefreshButton
              variant="ghost"
              data-testid="admin-quality-refresh"
              {...refreshing(summary, heatmap, sessions)}
            />
            <AdminButton
              variant="success"
              data-testid="admin-quality-export-md"
              disabled={exportReport.isPending}
              onClick={() => exportReport.mutate(window)}
            >
              <Download />
              {exportReport.isPending ? '导出中...' : '导出 md'}
            </AdminButton>
          </>
        }
      >
        <div data-testid="admin-quality-kpi">
          <AdminQueryState query={summary}>
            {(figures) => <QualitySummaryCards summary={figures} window={window} />}
          </AdminQueryState>
        </div>
        <AdminPanel isBare testId="admin-quality-heatmap" title="Agent 热图（按坏 + 需修降序）">
          <AdminQueryState query={heatmap} empty={<AdminEmptyState title="暂无数据" />}>
            {() => <AdminDataTable table={table} />}
          </AdminQueryState>
        </AdminPanel>
        <AdminPanel
          isBare
          testId="admin-quality-sessions"
          title={`最近调优会话（${sessions.data?.length ?? 0}）`}
          description="每条展示 attempt 时间线，verdict 连续性和 override 内容可辅助判断调优效果"
        >
          <AdminQueryState query={sessions} empty={<AdminEmptyState title="暂无调优会话" />}>
            {(list) => list.map((session) => <TuningSessionRow key={session.sessionId} session={session} />)}
          </AdminQueryState>
        </AdminPanel>
      </AdminPage>
    </div>
  );
}

function QualitySummaryCards({ summary, window }: { summary: QualitySummary; window: string }) {
  const { totalAiMessages, annotatedMessages, tuningSessionCount } = summary;
  const { bad, needs_fix: needsFix } = summary.verdictCounts;
  return (
    <AdminStatGrid>
      <KpiCard compact title="AI 回复" value={totalAiMessages} description={`${window} 范围内`} />
      <KpiCard
        compact
        title="已标注"
        value={annotatedMessages}
        description={`标注率 ${formatPercent(annotatedMessages / totalAiMessages)}`}
      />
      <KpiCard compact title="坏 + 需修复" value={bad + needsFix} description={`坏 ${bad} · 需修 ${needsFix}`} />
      <KpiCard compact title="调优会话" value={tuningSessionCount} description="总数（含进行中 / 未评价）" />
    </AdminStatGrid>
  );
}
