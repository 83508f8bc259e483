import { formatLatency } from '#admin/frame/formats.ts';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { LlmTraceRecord } from '#core/api/admin/traces.ts';
import { formatListTime } from '../listTime.ts';
import { formatTokenCount } from './tokenCount.ts';

const statuses = labelTable({
  running: ['运行中', 'warning'],
  completed: ['完成', 'success'],
  failed: ['失败', 'destructive'],
});

export const TRACE_COLUMNS: readonly AdminColumn<LlmTraceRecord>[] = [
  {
    id: 'time',
    header: '时间',
    size: 100,
    className: 'tabular-nums',
    cell: (trace) => formatListTime(trace.startedAt),
  },
  {
    id: 'agent',
    header: 'Agent',
    size: 160,
    cell: ({ agentName, executionTargetKey }) => (
      <>
        <span className="font-mono">{agentName}</span>
        {executionTargetKey && <span className="text-2xs text-muted"> / {executionTargetKey}</span>}
      </>
    ),
  },
  {
    id: 'model',
    header: 'Provider / Model',
    size: 180,
    cell: ({ providerId, modelId }) => (
      <>
        <span className="text-muted">{providerId}</span> / {modelId}
      </>
    ),
  },
  { id: 'user', header: '用户', size: 120, className: 'max-w-30', cell: (trace) => trace.userLabel ?? '—' },
  { id: 'character', header: '角色', size: 100, className: 'max-w-25', cell: (trace) => trace.characterName ?? '—' },
  { id: 'status', header: '状态', size: 70, cell: (trace) => <statuses.Badge value={trace.status} /> },
  { id: 'latency', header: '延迟', size: 70, align: 'right', cell: (trace) => formatLatency(trace.latencyMs) },
  { id: 'tokens', header: 'Tokens', size: 70, align: 'right', cell: (trace) => formatTokenCount(trace.totalTokens) },
];
