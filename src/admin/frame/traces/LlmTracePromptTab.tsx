import { TriangleAlert } from 'lucide-react';
import type { LlmPromptSnapshot, LlmTraceDetail } from '#core/api/admin/traces.ts';
import { AdminSections } from '../widgets/AdminSection.tsx';
import { LongText } from '../widgets/LongText.tsx';
import { TraceMessageView } from './TraceMessageView.tsx';
import { TraceEmptyText, TraceSection } from './traceParts.tsx';

export function LlmTracePromptTab({ detail: { promptSnapshot: prompt } }: { detail: LlmTraceDetail }) {
  if (!prompt) return <TraceEmptyText>无提示词快照</TraceEmptyText>;
  const dropped = prompt.droppedSlots.length > 0 ? ` · 被裁剪 ${prompt.droppedSlots.length}` : '';
  return (
    <>
      <AdminSections>
        <TraceSection title="系统提示词" defaultOpen>
          <LongText text={prompt.systemPrompt} />
        </TraceSection>
        <TraceSection title={`消息列表（${prompt.messages.length}）`}>
          <Messages prompt={prompt} />
        </TraceSection>
        <TraceSection title={`槽位（${prompt.slots.length}${dropped}）`}>
          <Slots prompt={prompt} />
        </TraceSection>
      </AdminSections>
      <p className="text-2xs text-muted mt-2 flex justify-between gap-3 tabular-nums">
        <span>tokens 估算：{prompt.tokenEstimate ?? '-'}</span>
        <span className="font-mono">hash: {prompt.assembledPromptHash.slice(0, 12)}…</span>
      </p>
    </>
  );
}

/** Of a long list, the browser lays out only the items near the view. */
const LAZY_ITEM = '[contain-intrinsic-height:auto_80px] [content-visibility:auto]';

const Messages = ({ prompt }: { prompt: LlmPromptSnapshot }) => (
  <ol className="divide-y">
    {prompt.messages.map(({ role, content }, index) => (
      <li key={index} className={`${LAZY_ITEM} space-y-1.5 py-2.5 first:pt-0 last:pb-0`}>
        <p className="text-3xs text-muted font-mono font-semibold tracking-wider">{role.toUpperCase()}</p>
        <TraceMessageView content={content} />
      </li>
    ))}
  </ol>
);

const Slots = ({ prompt: { slots, droppedSlots } }: { prompt: LlmPromptSnapshot }) => (
  <div className="space-y-3">
    {slots.map(({ id, title, content }, index) => (
      <div key={index} className={LAZY_ITEM}>
        <p className="mb-0.5 font-medium wrap-anywhere">
          {title} <span className="text-2xs text-muted font-mono font-normal">({id})</span>
        </p>
        <LongText text={content} />
      </div>
    ))}
    {droppedSlots.length > 0 && (
      <p className="bg-warning-soft text-warning flex items-center gap-1.5 rounded-md px-2.5 py-2">
        <TriangleAlert className="size-3.5 shrink-0" />
        <span className="wrap-anywhere">
          被裁剪 slot：<span className="font-mono">{droppedSlots.join(', ')}</span>
        </span>
      </p>
    )}
  </div>
);
