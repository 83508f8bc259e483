import type { UseQueryResult } from '@tanstack/react-query';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminStatCard } from '#admin/frame/widgets/AdminStatCard.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import type { MarketingPlay, MarketingPlaySession } from '#core/api/admin/marketingPlays.ts';
import { marketingPlayPublicLink, playStatuses } from './plays.ts';

export const CurrentPlayPanel = ({ play }: { play: MarketingPlay | undefined }) => (
  <AdminPanel
    isBare
    title="当前活动"
    description={play ? marketingPlayPublicLink(play) : '未选择'}
    actions={play && <playStatuses.Badge value={play.status} />}
  >
    {play ? (
      <div className="grid grid-cols-2 gap-3">
        <AdminStatCard title="开始填写" value={play.metrics.sessions} />
        <AdminStatCard title="生成预览" value={play.metrics.previewReady} />
        <AdminStatCard title="确认角色" value={play.metrics.confirmed} />
        <AdminStatCard title="微信接入" value={play.metrics.bindingReady} />
      </div>
    ) : (
      <AdminEmptyState title="未选择活动" />
    )}
  </AdminPanel>
);

const noSessions = <AdminEmptyState title="暂无用户开始填写" />;

export function PlaySessionsPanel({ query }: { query: UseQueryResult<MarketingPlaySession[]> }) {
  return (
    <AdminPanel isBare title="最近 session" description="最多显示 50 条">
      <AdminQueryState query={query} loading={query.isEnabled ? undefined : noSessions} empty={noSessions}>
        {(sessions) => (
          <ul tabIndex={0} className="max-h-105 space-y-2 overflow-y-auto">
            {sessions.map((session) => (
              <SessionCard key={session.id} {...session} />
            ))}
          </ul>
        )}
      </AdminQueryState>
    </AdminPanel>
  );
}

function SessionCard({ status, ownerUserId, agentId, inputs, generatedDraft }: MarketingPlaySession) {
  const facts = { owner: ownerUserId, agent: agentId, 关系: inputs.relationship, 世界: inputs.world };
  return (
    <li className="space-y-1.5 rounded-lg border p-3 text-xs">
      <div className="flex items-center justify-between gap-2">
        <span className="truncate font-medium">
          {generatedDraft?.characterName ?? inputs.characterName ?? '未命名角色'}
        </span>
        <AdminBadge variant={status === 'binding_ready' ? 'success' : 'default'}>{status}</AdminBadge>
      </div>
      <p className="line-clamp-2 wrap-anywhere">
        {generatedDraft?.summary ?? inputs.background ?? '用户还没有生成角色预览。'}
      </p>
      <div className="text-2xs text-muted grid grid-cols-2 gap-x-3 gap-y-0.5">
        {Object.entries(facts).map(([label, value]) => (
          <span key={label} title={value ?? undefined} className="truncate">
            {label}: {value ?? '-'}
          </span>
        ))}
      </div>
    </li>
  );
}
