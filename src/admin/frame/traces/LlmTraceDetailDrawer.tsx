import { Tabs } from 'radix-ui';
import type { LlmTraceDetail } from '#core/api/admin/traces.ts';
import { AdminQueryState } from '../widgets/AdminQueryState.tsx';
import { AdminSideDrawer } from '../widgets/AdminSideDrawer.tsx';
import { getAgentDescriptor } from './agentRegistry.ts';
import { LlmTracePromptTab } from './LlmTracePromptTab.tsx';
import { LlmTraceRequestBodyTab, LlmTraceResponseBodyTab, LlmTraceResponseTab } from './responseTabs.tsx';
import { useAdminLlmTrace } from './traceQueries.ts';
import { TraceSummary } from './TraceSummary.tsx';

const TRACE_DETAIL_TABS = [
  { key: 'prompt', label: '提示词', Tab: LlmTracePromptTab },
  { key: 'response', label: '响应', Tab: LlmTraceResponseTab },
  { key: 'requestBody', label: '请求体', Tab: LlmTraceRequestBodyTab },
  { key: 'responseBody', label: '响应体', Tab: LlmTraceResponseBodyTab },
];

interface LlmTraceDetailDrawerProps {
  traceId: string | null;
  isOpen: boolean;
  onClose: () => void;
}

/** One model call in full. It needs nothing of the console's layout, so it also opens beside a chat. */
export function LlmTraceDetailDrawer({ traceId, isOpen, onClose }: LlmTraceDetailDrawerProps) {
  const query = useAdminLlmTrace(traceId);
  const trace = query.data?.trace;
  return (
    <AdminSideDrawer
      isOpen={isOpen}
      onClose={onClose}
      title={trace ? `${getAgentDescriptor(trace.agentName).label} · ${trace.modelId}` : '调用详情'}
      width="min(680px, 100%)"
      testId="llm-trace-detail-drawer"
    >
      <AdminQueryState query={query}>{(detail) => <TraceBody key={traceId} detail={detail} />}</AdminQueryState>
    </AdminSideDrawer>
  );
}

const TraceBody = ({ detail }: { detail: LlmTraceDetail }) => (
  <>
    <TraceSummary detail={detail} />
    <Tabs.Root defaultValue="prompt">
      <Tabs.List className="text-2sm my-3 flex gap-5 border-b">
        {TRACE_DETAIL_TABS.map(({ key, label }) => (
          <Tabs.Trigger
            key={key}
            value={key}
            className="text-muted hover:text-foreground aria-selected:border-foreground aria-selected:text-foreground -mb-px min-h-10 border-b-2 border-transparent aria-selected:font-medium"
          >
            {label}
          </Tabs.Trigger>
        ))}
      </Tabs.List>
      {TRACE_DETAIL_TABS.map(({ key, Tab }) => (
        <Tabs.Content key={key} value={key} className="rounded-lg">
          <Tab detail={detail} />
        </Tabs.Content>
      ))}
    </Tabs.Root>
  </>
);
