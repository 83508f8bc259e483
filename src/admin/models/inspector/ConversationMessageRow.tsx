import { memo, useCallback, useState } from 'react';
import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import type { InspectedMessage } from '#core/api/admin/inspector.ts';
import type { LlmTraceRecord } from '#core/api/admin/traces.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { MessageAnnotationBar } from './MessageAnnotationBar.tsx';

const chipStyles: Readonly<Record<string, string>> = {
  failed: 'bg-destructive-soft text-destructive',
  running: 'bg-warning-soft text-warning',
};

interface TraceChipsProps {
  traces: readonly LlmTraceRecord[];
  onOpenTrace: (traceId: string) => void;
  testId?: string;
}

export const TraceChips = ({ traces, onOpenTrace, testId }: TraceChipsProps) => (
  <div data-testid={testId} className="flex flex-wrap gap-1">
    {traces.map(({ id, status, agentName, providerId, modelId, latencyMs }) => (
      <AdminButton
        key={id}
        variant="secondary"
        size="xs"
        title={`${agentName} · ${providerId}/${modelId}`}
        data-testid={`admin-conv-debug-${id}`}
        onClick={() => onOpenTrace(id)}
        className={mergeClassNames('font-mono font-normal', chipStyles[status])}
      >
        🔍 {agentName}
        {latencyMs !== null && ` · ${latencyMs}ms`}
      </AdminButton>
    ))}
  </div>
);

function useHasBeenSeen() {
  const [hasBeenSeen, setHasBeenSeen] = useState(false);
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) setHasBeenSeen(true);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [ref, hasBeenSeen] as const;
}

interface RowProps {
  message: InspectedMessage;
  traces: readonly LlmTraceRecord[] | undefined;
  onOpenTrace: (traceId: string) => void;
}

/** Rows out of view stay mounted, so that a note being written outlives scrolling; the browser skips their layout. */
export const ConversationMessageRow = memo(function ConversationMessageRow({ message, traces, onOpenTrace }: RowProps) {
  const { id, senderType, createdAt, contentType, status, content } = message;
  const [ref, hasBeenSeen] = useHasBeenSeen();
  const isFromUser = senderType === 'user';
  return (
    <li
      ref={ref}
      data-testid={`admin-conv-msg-${id}`}
      className="space-y-1.5 px-4 py-3 wrap-anywhere [contain-intrinsic-size:auto_100px] [content-visibility:auto]"
    >
      <p className="text-2xs text-muted tabular-nums">
        <span className={mergeClassNames('mr-2 font-medium', isFromUser ? 'text-success' : 'text-accent')}>
          {senderType}
        </span>
        {formatAdminDateTime(createdAt)} · <span className="font-mono">{id.slice(0, 8)}</span> · {contentType}
        {status !== 'sent' && <span className="text-warning"> · {status}</span>}
      </p>
      <p className={mergeClassNames('text-2sm whitespace-pre-wrap', !content && 'text-muted')}>{content || '(空)'}</p>
      {traces && <TraceChips testId={`admin-conv-msg-traces-${id}`} traces={traces} onOpenTrace={onOpenTrace} />}
      {!isFromUser && <MessageAnnotationBar messageId={id} hasBeenSeen={hasBeenSeen} />}
    </li>
  );
});
