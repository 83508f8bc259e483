import { useState } from 'react';
import { useStore } from 'zustand';
import { JsonBlock, TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { DebugContext } from '../debugContext.ts';
import { formatDebugClockTime, formatDebugLatency } from '../debugFormats.ts';
import { CallStatusDot, type DebugScope, FoldMark, Hint, ScopeBar } from '../debugParts.tsx';
import { LiveTraceStore } from '../liveTraceStore.ts';
import { toolCallEntries, type ToolCallEntry } from './toolCallEntries.ts';

const statuses = labelTable({
  running: ['运行中', 'warning'],
  failed: ['失败', 'destructive'],
  completed: ['完成', 'success'],
});

export function ToolCallsPanel({ context }: { context: DebugContext }) {
  const [scope, setScope] = useState<DebugScope>('global');
  const records = useStore(LiveTraceStore, (state) => state.records);
  const entries = toolCallEntries(records, scope === 'context' ? context.conversationId : null);
  return (
    <div data-testid="debug-tool-calls-panel">
      <div className="border-b p-3">
        <ScopeBar
          scope={scope}
          onChange={setScope}
          context={context}
          testIdStart="debug-tool-calls-tab"
          counter={`${entries.length} 条`}
        />
      </div>
      {entries.length === 0 && <Hint className="px-3 py-8 text-center">暂无工具调用记录</Hint>}
      {entries.map((entry) => (
        <ToolCallItem key={`${entry.traceId} ${entry.id}`} entry={entry} />
      ))}
    </div>
  );
}

function ToolCallItem({ entry }: { entry: ToolCallEntry }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className="border-b">
      <button
        type="button"
        aria-expanded={isOpen}
        data-testid={`tool-call-item-${entry.id}`}
        onClick={() => setIsOpen(!isOpen)}
        className="hover:bg-raised/60 flex w-full items-center gap-2 px-3 py-2.5 text-left -outline-offset-2"
      >
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-1.5">
            <CallStatusDot status={entry.status} />
            <span className="truncate font-mono">{entry.toolName}</span>
            <statuses.Badge value={entry.status} className="shrink-0" />
            <span className="text-2xs text-muted ml-auto shrink-0 tabular-nums">
              <span className="mr-2">{formatDebugLatency(entry.latencyMs)}</span>
              {formatDebugClockTime(entry.startedAt)}
            </span>
          </span>
          <span className="text-2xs text-muted font-mono">trace: {entry.traceId.slice(0, 8)}</span>
        </span>
        <FoldMark isOpen={isOpen} />
      </button>
      {isOpen && <ToolCallDetails entry={entry} />}
    </div>
  );
}

const ToolCallDetails = ({ entry: { status, input, output, errorMessage } }: { entry: ToolCallEntry }) => (
  <div className="space-y-1.5 p-3 pt-2">
    <Hint>入参</Hint>
    <JsonBlock value={input} />
    {status === 'failed' && (
      <>
        <Hint>错误</Hint>
        <TextBlock className="bg-destructive-soft text-destructive">{errorMessage ?? '未知错误'}</TextBlock>
      </>
    )}
    {status === 'completed' && (
      <>
        <Hint>出参</Hint>
        <JsonBlock value={output} />
      </>
    )}
  </div>
);
