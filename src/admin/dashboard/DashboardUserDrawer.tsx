import { lazy, type ReactNode, Suspense } from 'react';
import type { DashboardUserRow } from '#core/api/admin/dashboard.ts';
import { AdminPanel } from '../frame/widgets/AdminPanel.tsx';
import { AdminSideDrawer } from '../frame/widgets/AdminSideDrawer.tsx';
import { AdminStatCard } from '../frame/widgets/AdminStatCard.tsx';
import { dashboardPlatformLabel, formatDashboardDateTime, formatOnlineDuration } from './dashboardFormats.ts';

const DashboardUserDailyChart = lazy(async () => ({
  default: (await import('./charts/DashboardUserDailyChart.tsx')).DashboardUserDailyChart,
}));

export const DashboardUserDrawer = ({ user, onClose }: { user: DashboardUserRow | undefined; onClose: () => void }) => (
  <AdminSideDrawer
    isOpen={user !== undefined}
    onClose={onClose}
    title={user?.displayName || '用户详情'}
    width="min(620px, 100%)"
    testId="admin-dashboard-user-drawer"
  >
    {user && <UserActivity user={user} />}
  </AdminSideDrawer>
);

interface SectionProps {
  title: string;
  entries: readonly unknown[];
  emptyText: string;
  children: ReactNode;
}

const Section = ({ title, entries, emptyText, children }: SectionProps) => (
  <AdminPanel isBare title={title} className="gap-2">
    <Suspense fallback={<div className="h-28" />}>
      {entries.length ? children : <p className="text-muted py-4 text-center">{emptyText}</p>}
    </Suspense>
  </AdminPanel>
);

const UserActivity = ({ user }: { user: DashboardUserRow }) => (
  <div className="flex flex-col gap-5">
    <div className="grid grid-cols-2 gap-3">
      <AdminStatCard title="7 天上线天数" value={`${user.activeDays7d} 天`} />
      <AdminStatCard title="窗口期在线时长" value={formatOnlineDuration(user.totalOnlineMinutes)} />
      <AdminStatCard title="上线次数" value={user.sessionCount} />
      <AdminStatCard title="消息数" value={user.messageCount} />
    </div>
    <div className="text-muted space-y-1">
      <p>ID: {user.id}</p>
      <p>邮箱: {user.email ?? '-'}</p>
      <p>手机: {user.phone ?? '-'}</p>
      <p>注册: {formatDashboardDateTime(user.registeredAt)}</p>
      <p>
        邀请码/渠道: {user.inviteCodeUsed ?? '-'} / {user.channelName ?? '-'}
      </p>
    </div>
    <Section title="每日上线时长" entries={user.dailyOnline} emptyText="暂无上线记录">
      <DashboardUserDailyChart data={user.dailyOnline} valueKey="minutes" />
    </Section>
    <Section title="每日消息量" entries={user.dailyMessages} emptyText="暂无聊天记录">
      <DashboardUserDailyChart data={user.dailyMessages} valueKey="count" />
    </Section>
    <Section title="最近上线区间" entries={user.recentSessions} emptyText="暂无上线区间">
      {user.recentSessions.map(({ id, platform, deviceName, minutes, startedAt, endedAt }) => (
        <div key={id} className="grid grid-cols-[1fr_auto] gap-x-3 rounded-md border px-3 py-2 tabular-nums">
          <span className="truncate">
            {dashboardPlatformLabel(platform)} · {deviceName || '未知设备'}
          </span>
          <span>{formatOnlineDuration(minutes)}</span>
          <span className="text-2xs text-muted">
            {formatDashboardDateTime(startedAt)} - {formatDashboardDateTime(endedAt)}
          </span>
        </div>
      ))}
    </Section>
    <Section title="常聊角色" entries={user.topAgents} emptyText="暂无角色互动">
      {user.topAgents.map(({ id, displayName, messageCount }) => (
        <div key={id} className="flex justify-between gap-3">
          <span className="truncate">{displayName}</span>
          <span className="text-muted shrink-0 tabular-nums">{messageCount} 消息</span>
        </div>
      ))}
    </Section>
  </div>
);
