import { memo } from 'react';
import { Pie, PieChart } from 'recharts';
import type { DashboardOperations } from '#core/api/admin/dashboard.ts';
import { formatDashboardCount } from '../dashboardFormats.ts';
import { ColorDot, DashboardChartTooltip } from './chartParts.tsx';
import { DASHBOARD_CHART_COLORS as colors } from './chartStyles.ts';

const ACTIVITY_SEGMENT_COLORS = new Map([
  ['online_chat', colors.chat],
  ['online_only', colors.online],
  ['chat_only', colors.warning],
  ['inactive', colors.muted],
]);

export const DashboardActivityCompositionChart = memo(
  ({ data }: { data: DashboardOperations['activityComposition'] }) => {
    const total = data.reduce((sum, { userCount }) => sum + userCount, 0);
    const slices = data.map(({ key, label, userCount }) => ({
      label,
      userCount,
      fill: ACTIVITY_SEGMENT_COLORS.get(key) ?? colors.muted,
    }));
    return (
      <div className="flex flex-1 flex-wrap content-center items-center justify-center gap-6 text-xs">
        <div className="relative size-40 shrink-0">
          <div className="absolute inset-0 grid place-content-center text-center">
            <span className="text-xl font-semibold tabular-nums">{formatDashboardCount(total)}</span>
            <span className="text-2xs text-muted">用户</span>
          </div>
          <PieChart width={160} height={160}>
            <Pie
              data={slices}
              dataKey="userCount"
              nameKey="label"
              innerRadius={48}
              outerRadius={70}
              paddingAngle={total > 0 ? 2 : 0}
              stroke="none"
              isAnimationActive={false}
            />
            <DashboardChartTooltip />
          </PieChart>
        </div>
        <ul className="min-w-0 grow basis-48 space-y-2.5">
          {slices.map(({ label, userCount, fill }) => (
            <li key={label} className="flex items-center gap-2">
              <ColorDot color={fill} />
              <span className="mr-auto truncate">{label}</span>
              <span className="text-muted shrink-0 tabular-nums">
                {formatDashboardCount(userCount)} / {total ? Math.round((userCount / total) * 100) : 0}%
              </span>
            </li>
          ))}
        </ul>
      </div>
    );
  },
);
