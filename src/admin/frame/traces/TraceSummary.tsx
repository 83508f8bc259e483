import { CircleAlert } from 'lucide-react';
import type { LlmTraceDetail, LlmTraceRecord } from '#core/api/admin/traces.ts';
import { formatAdminDateTime } from '../formats.ts';
import { AdminBadge } from '../widgets/AdminBadge.tsx';
import { AdminFacts } from '../widgets/AdminFacts.tsx';
import { LongText } from '../widgets/LongText.tsx';
import { AGENT_CATEGORY_LABELS, getAgentDescriptor } from './agentRegistry.ts';
import { buildTraceTags } from './traceTags.ts';

const code = (text: string | null | undefined) => text && <code className="font-mono text-xs">{text}</code>;
const shortId = (id: string | null) => code(id?.slice(0, 8));

export function TraceSummary({ detail }: { detail: LlmTraceDetail }) {
  const { trace, related } = detail;
  const agent = getAgentDescriptor(trace.agentName);
  return (
    <div className="flex flex-col gap-4">
      <div>
        <div className="flex flex-wrap items-center gap-1.5">
          <TraceStatusBadge status={trace.status} />
          <span title={agent.description} className={agent.badgeClassName}>
            {agent.label}
          </span>
          {buildTraceTags(detail).map(({ label, className }) => (
            <span key={label} className={className}>
              {label}
            </span>
          ))}
          <span className="text-2xs text-muted">[{AGENT_CATEGORY_LABELS[agent.category]}]</span>
        </div>
        <p className="text-2xs text-muted mt-2 font-mono wrap-anywhere">
          {trace.id.slice(0, 8)} · {trace.providerId} / {trace.modelId}
          {trace.triggerType && ` · trigger=${trace.triggerType}`}
        </p>
      </div>
      <AdminFacts
        className="grid-cols-3"
        facts={[
          ['延迟', trace.latencyMs === null ? null : `${trace.latencyMs}ms`],
          ['合计 Tokens', trace.totalTokens?.toLocaleString()],
          ['Prompt 版本', trace.promptVersion],
          ['输入 Tokens', trace.inputTokens?.toLocaleString()],
          ['输出 Tokens', trace.outputTokens?.toLocaleString()],
          ['触发类型', code(trace.triggerType)],
          ['用户', related.userLabel],
          ['角色', related.characterName],
          ['会话', shortId(related.conversationId)],
          ['开始时间', formatAdminDateTime(trace.startedAt)],
          ['完成时间', formatAdminDateTime(trace.completedAt)],
          ['消息 ID', shortId(related.messageId)],
        ]}
      />
      <TraceError trace={trace} />
    </div>
  );
}

export function TraceStatusBadge({ status }: { status: string }) {
  if (status === 'running') return <AdminBadge variant="warning">运行中</AdminBadge>;
  if (status === 'failed') return <AdminBadge variant="destructive">失败</AdminBadge>;
  return <AdminBadge variant="success">完成</AdminBadge>;
}

export function TraceError({ trace: { errorCode, errorMessage } }: { trace: LlmTraceRecord }) {
  if (!errorMessage) return null;
  return (
    <div role="alert" className="bg-destructive-soft text-destructive flex gap-1.5 rounded-lg px-3 py-2.5">
      <CircleAlert className="mt-0.75 size-3.5 shrink-0" />
      <div className="min-w-0 flex-1">
        {errorCode && <p className="font-mono text-xs/5 font-semibold wrap-anywhere">{errorCode}</p>}
        <LongText text={errorMessage} />
      </div>
    </div>
  );
}
