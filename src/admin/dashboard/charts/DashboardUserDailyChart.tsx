import { memo } from 'react';
import { Bar, BarChart, XAxis, YAxis } from 'recharts';
import { formatDashboardCount, formatDashboardDay, formatOnlineDuration } from '../dashboardFormats.ts';
import { DashboardChartFrame, DashboardChartTooltip } from './chartParts.tsx';
import { DASHBOARD_CHART_COLORS, dayAxis } from './chartStyles.ts';

const series = {
  minutes: { name: '上线时长', format: formatOnlineDuration },
  count: { name: '消息数', format: (count: number) => `${formatDashboardCount(count)} 条` },
};

interface DashboardUserDailyChartProps {
  data: { day: string; minutes?: number; count?: number }[];
  valueKey: keyof typeof series;
}

export const DashboardUserDailyChart = memo(({ data, valueKey }: DashboardUserDailyChartProps) => (
  <DashboardChartFrame height={112} initialWidth={360}>
    <BarChart data={data} margin={{ top: 8, right: 6, left: 0, bottom: 0 }}>
      <XAxis {...dayAxis(data.length)} height={24} />
      <YAxis hide />
      <DashboardChartTooltip formatLabel={formatDashboardDay} formatValue={series[valueKey].format} />
      <Bar
        name={series[valueKey].name}
        dataKey={valueKey}
        fill={DASHBOARD_CHART_COLORS.online}
        radius={[3, 3, 0, 0]}
        maxBarSize={32}
        isAnimationActive={false}
      />
    </BarChart>
  </DashboardChartFrame>
));
