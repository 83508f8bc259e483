import { CircleHelp, TrendingDown, TrendingUp } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Tooltip } from '#shell/ui/Tooltip.tsx';

interface KpiCardProps {
  title: string;
  /** Shown as it is. */
  value: number | string;
  /** The change in percent. @reserved */
  trend?: number;
  icon?: ReactNode;
  description?: string;
  compact?: boolean;
  testId?: string;
  className?: string;
}

export const KpiCard = ({ title, value, trend, icon, description, compact, testId, className }: KpiCardProps) => (
  <div
    data-testid={testId}
    className={mergeClassNames(
      'min-w-0 rounded-lg border [&_svg]:shrink-0',
      compact ? 'px-3 py-2 [&_svg]:size-3.5' : 'px-4 py-3 [&_svg]:size-4',
      className,
    )}
  >
    <div className={mergeClassNames('text-muted flex min-h-6 items-center', compact ? 'text-2xs' : 'text-xs')}>
      <span className="truncate">{title}</span>
      {description && (
        <Tooltip content={description} sideOffset={5} className="max-w-52" hasArrow>
          <button
            type="button"
            aria-label={`${title}：${description}`}
            className="hover:text-foreground grid size-6 shrink-0 place-items-center rounded-sm"
          >
            <CircleHelp />
          </button>
        </Tooltip>
      )}
      {icon && <span className="ml-auto pl-2">{icon}</span>}
    </div>
    <div className="flex items-baseline gap-2">
      <span
        key={value}
        className={mergeClassNames(
          'motion-safe:animate-figure-in truncate font-semibold tabular-nums',
          compact ? 'text-lg' : 'text-2xl',
        )}
      >
        {value}
      </span>
      {trend !== undefined && <Trend percent={trend} />}
    </div>
  </div>
);

const Trend = ({ percent }: { percent: number }) => (
  <span
    className={mergeClassNames(
      'text-muted flex shrink-0 items-center gap-0.5 text-xs tabular-nums',
      percent > 0 && 'text-success',
      percent < 0 && 'text-destructive',
    )}
  >
    {percent > 0 && <TrendingUp aria-label="上升" />}
    {percent < 0 && <TrendingDown aria-label="下降" />}
    {Math.abs(percent)}%
  </span>
);
