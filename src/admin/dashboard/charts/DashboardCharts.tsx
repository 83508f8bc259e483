import type { DashboardOperations } from '#core/api/admin/dashboard.ts';
import { AdminPanel } from '../../frame/widgets/AdminPanel.tsx';
import { DashboardActivityCompositionChart } from './DashboardActivityCompositionChart.tsx';
import { DashboardAgentInteractionChart } from './DashboardAgentInteractionChart.tsx';
import { DashboardHourlyOnlineChart, DashboardTrendChart, DashboardWeeklyFrequencyChart } from './onlineCharts.tsx';

/** Each chart renders again only when its own figures change. */
export const DashboardCharts = ({ operations }: { operations: DashboardOperations }) => (
  <>
    <div className="grid gap-4 lg:grid-cols-[1.35fr_0.65fr]">
      <AdminPanel title="上线与聊天趋势" description={`${operations.filters.days} 天窗口`}>
        <DashboardTrendChart data={operations.onlineTrend} />
      </AdminPanel>
      <AdminPanel title="活跃构成" description="上线口径与聊天口径分开统计">
        <DashboardActivityCompositionChart data={operations.activityComposition} />
      </AdminPanel>
    </div>
    <div className="grid gap-4 lg:grid-cols-[1.1fr_0.9fr]">
      <AdminPanel title="每小时上线分布" description="按上线开始小时聚合">
        <DashboardHourlyOnlineChart data={operations.hourlyOnline} />
      </AdminPanel>
      <AdminPanel title="每周上线频率" description="最近 7 天上线天数分布">
        <DashboardWeeklyFrequencyChart data={operations.weeklyFrequency} />
      </AdminPanel>
    </div>
    <AdminPanel title="聊天角色互动" description="按窗口期用户消息数排序">
      <DashboardAgentInteractionChart data={operations.topAgents} />
    </AdminPanel>
  </>
);
