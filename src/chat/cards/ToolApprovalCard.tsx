import { useMutation, useQuery } from '@tanstack/react-query';
import { ShieldCheck, ShieldQuestion, ShieldX } from 'lucide-react';
import { memo, useEffect, useState } from 'react';
import type { ToolApprovalRequest } from '#core/api/devices.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { serviceNow } from '#core/status/serviceClock.ts';
import { Button } from '#shell/ui/Button.tsx';
import { decideToolApprovalMutation, toolApprovalDetailQueryOptions, type ToolApprovalNotice } from './toolApproval.ts';
import {
  alwaysAllowLabel,
  toolApprovalArgumentLines,
  toolApprovalCountdownText,
  toolApprovalHeaderText,
  toolDisplayLabel,
} from './toolApprovalTexts.ts';

interface ToolApprovalCardProps {
  approval: ToolApprovalNotice;
  className?: string;
}

const icons = {
  pending: ShieldQuestion,
  approved: ShieldCheck,
  consumed: ShieldCheck,
  rejected: ShieldX,
  expired: ShieldX,
};

/** A character asks to act on the user's devices: what it wants to do, and what the user has decided. */
export const ToolApprovalCard = memo(function ToolApprovalCard({ approval, className }: ToolApprovalCardProps) {
  const { approvalRequestId: id, expiresAt } = approval;
  const { data: detail, isLoading } = useQuery(toolApprovalDetailQueryOptions(id));
  const [now, setNow] = useState(serviceNow);
  const isOver = Date.parse(expiresAt) <= now;
  const { status, scope } = detail?.request ?? { status: isOver ? 'expired' : 'pending', scope: 'once' };
  const isPending = status === 'pending';
  const Icon = icons[status];

  useEffect(() => {
    if (!isPending) return;
    const timer = setInterval(() => setNow(serviceNow()), 1000);
    return () => clearInterval(timer);
  }, [isPending]);

  return (
    <section
      data-testid={`tool-approval-card-${id}`}
      className={mergeClassNames(
        'text-2sm grid w-full max-w-90 gap-3 rounded-2xl border p-4',
        isPending ? 'bg-surface' : 'bg-raised text-muted',
        className,
      )}
    >
      <h3 className="flex items-center gap-2">
        <Icon size={16} aria-hidden="true" className="shrink-0" />
        {toolApprovalHeaderText({ status, scope })}
      </h3>
      {isPending && <PendingRequest approval={approval} detail={detail} isLoading={isLoading} now={now} />}
    </section>
  );
});

interface PendingRequestProps {
  approval: ToolApprovalNotice;
  detail: ToolApprovalRequest | undefined;
  isLoading: boolean;
  now: number;
}

function PendingRequest({ approval, detail, isLoading, now }: PendingRequestProps) {
  const { request, allowedScopes = [], suggestedArgsPattern } = detail ?? {};
  const tool = request?.toolName ?? approval.tool;
  const argumentLines = request ? toolApprovalArgumentLines(tool, request.argsJson) : [];
  const {
    mutate: decide,
    isPending: isDeciding,
    error,
  } = useMutation(decideToolApprovalMutation(approval.approvalRequestId));
  const answers = [
    { name: 'once', label: '本次允许', decision: 'approve', scope: 'once' },
    { name: 'session', label: '在这次对话里允许', decision: 'approve', scope: 'session' },
    { name: 'always', label: alwaysAllowLabel(tool, suggestedArgsPattern), decision: 'approve', scope: 'always' },
    { name: 'reject', label: '拒绝', decision: 'reject', scope: undefined },
  ] as const;

  return (
    <>
      <p className="wrap-anywhere">{approval.message}</p>
      <div className="bg-raised grid gap-1 rounded-lg px-3 py-2">
        <p className="text-muted text-xs">
          工具：{tool}（{toolDisplayLabel(tool)}）
        </p>
        {isLoading && <p className="text-muted">正在加载操作详情...</p>}
        {argumentLines.map((line, i) => (
          <p key={i} className="font-mono text-xs break-all whitespace-pre-wrap">
            {line}
          </p>
        ))}
      </div>
      <p className="text-muted text-xs tabular-nums">
        {toolApprovalCountdownText(request?.expiresAt ?? approval.expiresAt, now)}
      </p>
      {error && (
        <p role="alert" className="text-destructive">
          {messageOf(error, '操作失败，请稍后重试。')}
        </p>
      )}
      <div className="grid gap-2">
        {answers
          .filter(({ name }) => name === 'once' || name === 'reject' || allowedScopes.includes(name))
          .map(({ name, label, decision, scope }) => (
            <Button
              key={name}
              size="sm"
              variant={name === 'once' ? 'default' : 'outline'}
              data-testid={`tool-approval-btn-${name}`}
              disabled={isDeciding}
              onClick={() => decide({ decision, scope })}
              className="h-auto min-h-9 py-2 wrap-anywhere whitespace-normal"
            >
              {label}
            </Button>
          ))}
      </div>
    </>
  );
}
