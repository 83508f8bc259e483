import { useStore } from 'zustand';
import { LlmTraceDetailDrawer } from '#admin/frame/traces/LlmTraceDetailDrawer.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { dimmedWhileBusy } from '#admin/frame/widgets/AdminQueryState.tsx';
import type { DebugContext } from '../debugContext.ts';
import { Hint, LoadFailure, ScopeBar } from '../debugParts.tsx';
import { LiveTraceStore, selectTrace } from '../liveTraceStore.ts';
import { AgentOverview } from './AgentOverview.tsx';
import { LlmTraceListItem } from './LlmTraceListItem.tsx';
import type { ModelCalls } from './useModelCalls.ts';

const choicesOf = (name: string, labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label, testId: `debug-${name}-filter-${value}` }));

const DEBUG_WINDOW_FILTERS = choicesOf('window', { latest: '最近 30 条', '24h': '24h', '7d': '7d', all: '全部' });
const DEBUG_STATUS_FILTERS = choicesOf('status', {
  all: '全部状态',
  running: '运行中',
  failed: '失败',
  completed: '已完成',
});

export function ModelCallsPanel({ calls, context }: { calls: ModelCalls; context: DebugContext }) {
  const { choices, choose, summary, traces, agentOptions } = calls;
  const selectedTraceId = useStore(LiveTraceStore, (state) => state.selectedTraceId);
  const { totalTraces = 0, uniqueAgents = 0, recentTraces = 0 } = summary.data?.totals ?? {};
  const inContext = choices.scope === 'context';
  const contextHint = inContext && context.kind === 'none' ? context.emptyHint : undefined;
  return (
    <>
      <div className="flex flex-col gap-2 border-b p-3">
        <ScopeBar
          scope={choices.scope}
          onChange={(scope) => choose({ scope })}
          context={context}
          testIdStart="debug-tab"
          counter={`${traces.length}/${Math.max(totalTraces, traces.length)}`}
        />
        <div className="text-2xs text-muted flex justify-between gap-3 tabular-nums">
          <span>{`${inContext ? context.label : '全局范围'} · 当前命中 ${uniqueAgents} / 已注册 ${agentOptions.length} 个 Agent，${totalTraces} 条 trace`}</span>
          <span className="shrink-0">最近 30 条：{recentTraces}</span>
        </div>
        <LoadFailure error={summary.error} className="text-2xs" />
        {contextHint && <Hint className="text-2xs text-warning">{contextHint}</Hint>}
        <AdminChoiceButtons
          label="时间窗口"
          choices={DEBUG_WINDOW_FILTERS}
          value={choices.window}
          onChange={(window) => choose({ window })}
        />
        <AdminChoiceButtons
          label="状态"
          choices={DEBUG_STATUS_FILTERS}
          value={choices.status}
          onChange={(status) => choose({ status })}
        />
        <AgentOverview
          options={agentOptions}
          agentName={choices.agentName}
          onChoose={(agentName) => choose({ agentName })}
        />
      </div>
      <TraceList calls={calls} emptyText={contextHint ?? '当前筛选下暂无 LLM 调用记录。'} />
      <LlmTraceDetailDrawer
        traceId={selectedTraceId}
        isOpen={selectedTraceId !== null}
        onClose={() => selectTrace(null)}
      />
    </>
  );
}

function TraceList({ calls: { choices, history, traces }, emptyText }: { calls: ModelCalls; emptyText: string }) {
  const isLoading = history.isPending || history.isPlaceholderData;
  return (
    <div data-testid={`debug-view-${choices.scope}`} aria-busy={history.isPlaceholderData} className={dimmedWhileBusy}>
      <LoadFailure error={history.error} className="border-b p-3" />
      {traces.length === 0 && !history.isError && (
        <Hint className="px-3 py-8 text-center">{isLoading ? '正在加载历史记录…' : emptyText}</Hint>
      )}
      {traces.map((trace) => (
        <LlmTraceListItem key={trace.id} trace={trace} />
      ))}
      {history.hasNextPage && (
        <div className="grid p-3">
          <AdminButton
            variant="secondary"
            data-testid="debug-trace-load-more"
            disabled={history.isFetchingNextPage}
            onClick={() => history.fetchNextPage()}
          >
            {history.isFetchingNextPage ? '加载中…' : '加载更早的 30 条'}
          </AdminButton>
        </div>
      )}
    </div>
  );
}
