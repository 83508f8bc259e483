import { memo } from 'react';
import { Bar, BarChart, CartesianGrid, Legend, XAxis, YAxis } from 'recharts';
import type { DashboardTopAgent } from '#core/api/admin/dashboard.ts';
import { AdminEmptyState } from '../../frame/widgets/AdminStates.tsx';
import { TwoLines } from '../../frame/widgets/cells.tsx';
import { formatDashboardCount as count } from '../dashboardFormats.ts';
import { DashboardChartFrame, DashboardChartTooltip } from './chartParts.tsx';
import { categoryAxis, countAxis, DASHBOARD_CHART_COLORS as colors, gridStyle, legendStyle } from './chartStyles.ts';

const mergedName = ({ displayName, agentCount }: DashboardTopAgent) =>
  agentCount > 1 ? `${displayName} (${agentCount})` : displayName;

const ownerSummary = ({ owners }: DashboardTopAgent) =>
  owners.map(({ ownerName, agentCount }) => (agentCount > 1 ? `${ownerName} ${agentCount} 个` : ownerName)).join(' / ');

export const DashboardAgentInteractionChart = memo(({ data }: { data: DashboardTopAgent[] }) => {
  if (data.length === 0) return <AdminEmptyState title="暂无角色互动数据" className="border-0" />;
  const bars = data.map((agent) => ({
    label: mergedName(agent),
    messageCount: agent.messageCount,
    userCount: agent.userCount,
  }));
  return (
    <>
      <DashboardChartFrame height={280}>
        <BarChart layout="vertical" data={bars} barGap={1} margin={{ top: 6, right: 24, left: 20, bottom: 6 }}>
          <CartesianGrid {...gridStyle} horizontal={false} />
          <XAxis {...countAxis} />
          <YAxis {...categoryAxis} dataKey="label" width={96} interval={0} />
          <DashboardChartTooltip
            formatValue={(value, { name }) => `${count(value)} ${name === '触达用户' ? '人' : '条'}`}
          />
          <Legend {...legendStyle} height={26} />
          <Bar
            name="消息数"
            dataKey="messageCount"
            fill={colors.chat}
            radius={[0, 4, 4, 0]}
            isAnimationActive={false}
          />
          <Bar
            name="触达用户"
            dataKey="userCount"
            fill={colors.online}
            radius={[0, 4, 4, 0]}
            isAnimationActive={false}
          />
        </BarChart>
      </DashboardChartFrame>
      <ul className="divide-y border-t text-xs">
        {data.map((agent) => (
          <li key={agent.id} className="grid grid-cols-[minmax(0,1fr)_minmax(0,1.5fr)_auto] items-center gap-3 py-2">
            <div>
              <TwoLines
                first={mergedName(agent)}
                second={`${count(agent.messageCount)} 条 / ${count(agent.userCount)} 人`}
              />
            </div>
            <span className="text-muted truncate">归属：{ownerSummary(agent) || '-'}</span>
            <span className="text-muted min-w-14 text-right tabular-nums">{count(agent.conversationCount)} 对话</span>
          </li>
        ))}
      </ul>
    </>
  );
});
