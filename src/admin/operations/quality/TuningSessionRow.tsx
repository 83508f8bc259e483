import { Link } from 'react-router';
import { getAdminConversationHref } from '#admin/frame/entities/hrefs.ts';
import { formatChineseDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { TuningAttempt, TuningSession } from '#core/api/admin/quality.ts';

const VERDICT_BADGES = labelTable({
  good: ['👍 好', 'success'],
  acceptable: ['✔ 可接受', 'accent'],
  needs_fix: ['🛠 需修复', 'warning'],
  bad: ['👎 坏', 'destructive'],
});

const describeAttempt = (attempt: TuningAttempt) =>
  [
    attempt.promptSource === 'current_conversation' ? '当前会话装配' : '快照重跑',
    attempt.providerIdOverride && `provider=${attempt.providerIdOverride}`,
    attempt.modelIdOverride && `model=${attempt.modelIdOverride}`,
    attempt.systemPromptOverride && 'systemPrompt 改了',
  ]
    .filter(Boolean)
    .join(' · ');

export const TuningSessionRow = ({ session }: { session: TuningSession }) => (
  <div
    data-testid={`admin-quality-session-${session.sessionId}`}
    className="space-y-2 rounded-lg border p-4 text-xs wrap-anywhere"
  >
    <div className="flex flex-wrap items-center gap-x-1.5">
      <span className="font-mono font-medium">{session.agentName}</span>
      <span className="text-muted mr-auto">
        · {session.attempts.length} 次 attempt · 更新 {formatChineseDateTime(session.updatedAt)}
      </span>
      {session.conversationId && (
        <Link
          to={getAdminConversationHref(session.conversationId, '_', { traceId: session.baseTraceId })}
          className="text-accent"
        >
          打开会话 →
        </Link>
      )}
    </div>
    <p className="text-muted font-mono">
      base: {session.base.providerId}/{session.base.modelId}
    </p>
    <ol className="space-y-2 border-l pl-3">
      {session.attempts.map((attempt, index) => (
        <li key={attempt.attemptId} className="flex flex-wrap items-center gap-1.5">
          <span className="text-muted tabular-nums">#{index + 1}</span>
          <VERDICT_BADGES.Badge value={attempt.verdict ?? '未评价'} />
          <span className="text-muted">{formatChineseDateTime(attempt.createdAt)}</span>
          <AdminBadge className="whitespace-normal">{describeAttempt(attempt)}</AdminBadge>
          {attempt.note && <span className="text-muted">"{attempt.note}"</span>}
        </li>
      ))}
    </ol>
  </div>
);
