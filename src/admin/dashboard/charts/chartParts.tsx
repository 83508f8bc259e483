import type { ReactElement } from 'react';
import { ResponsiveContainer, Tooltip, type TooltipPayloadEntry } from 'recharts';
import { formatDashboardCount } from '../dashboardFormats.ts';
import { DASHBOARD_CHART_COLORS } from './chartStyles.ts';

interface DashboardChartFrameProps {
  height: number;
  initialWidth?: number;
  children: ReactElement;
}

export const DashboardChartFrame = ({ height, initialWidth = 720, children }: DashboardChartFrameProps) => (
  <div style={{ height }} className="min-w-0 overflow-x-clip">
    <ResponsiveContainer
      minWidth={0}
      minHeight={height}
      initialDimension={{ width: initialWidth, height }}
      debounce={80}
    >
      {children}
    </ResponsiveContainer>
  </div>
);

export const ColorDot = ({ color }: { color: string | undefined }) => (
  <span style={{ background: color }} className="size-2 shrink-0 rounded-full" />
);

export const formatPeople = (count: number): string => `${formatDashboardCount(count)} 人`;

interface DashboardChartTooltipProps {
  formatLabel?: (label: string) => string;
  formatValue?: (value: number, series: TooltipPayloadEntry, label: string) => string;
}

export const DashboardChartTooltip = ({
  formatLabel = String,
  formatValue = formatPeople,
}: DashboardChartTooltipProps) => (
  <Tooltip
    isAnimationActive={false}
    wrapperStyle={{ zIndex: 1 }}
    cursor={{ fill: DASHBOARD_CHART_COLORS.grid, stroke: DASHBOARD_CHART_COLORS.grid }}
    content={({ active, payload, label = '' }) =>
      active &&
      payload.length > 0 && (
        <div className="bg-floating space-y-1 rounded-md border px-3 py-2 text-xs whitespace-nowrap shadow-md">
          <p className="max-w-60 truncate font-medium empty:hidden">{formatLabel(String(label))}</p>
          {payload.map((series) => (
            <p key={series.name} className="flex items-center gap-2">
              <ColorDot color={series.color ?? series.fill} />
              <span className="text-muted mr-auto">{series.name}</span>
              <span className="tabular-nums">{formatValue(Number(series.value), series, String(label))}</span>
            </p>
          ))}
        </div>
      )
    }
  />
);
