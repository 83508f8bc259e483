import { formatCount } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import type { ErrorMonitorStats } from '#core/api/admin/errorMonitor.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { PlaceholderCards } from '../PlaceholderCards.tsx';
import { LLM_ERROR_CATEGORIES } from './errorLabels.tsx';
import type { useAdminErrorMonitorStats } from './errorQueries.ts';

const GRID = 'grid grid-cols-2 gap-3 lg:grid-cols-4';

const TONES = {
  neutral: '',
  warn: 'border-warning/20 bg-warning-soft/50 text-warning',
  danger: 'border-destructive/20 bg-destructive-soft/50 text-destructive',
};

type Tone = keyof typeof TONES;

function toneOfRate(rate: number): Tone {
  if (rate >= 20) return 'danger';
  return rate >= 5 ? 'warn' : 'neutral';
}

interface CategoryChoice {
  category: string;
  onCategoryClick: (category: string) => void;
}

interface ErrorStatsProps extends CategoryChoice {
  query: ReturnType<typeof useAdminErrorMonitorStats>;
  days: number;
}

export const ErrorStats = ({ query, days, ...choice }: ErrorStatsProps) => (
  <>
    <AdminQueryState query={query} loading={<PlaceholderCards className={GRID} />}>
      {({ llm, app, categoryBreakdown }) => (
        <>
          <div className={GRID}>
            <ErrorStatCard
              label={`LLM 失败率 (${days} 天)`}
              value={llm.failureRate === null ? '—' : `${llm.failureRate}%`}
              detail={`${formatCount(llm.failedCalls)} / ${formatCount(llm.totalCalls)} 次`}
              tone={toneOfRate(llm.failureRate ?? 0)}
            />
            <ErrorStatCard
              label="今日 LLM 失败"
              value={formatCount(llm.todayFailed)}
              detail={`共 ${formatCount(llm.todayTotal)} 次调用`}
              tone={llm.todayFailed ? 'warn' : 'neutral'}
            />
            <ErrorStatCard
              label={`系统错误 (${days} 天)`}
              value={formatCount(app.totalErrors)}
              tone={app.totalErrors ? 'warn' : 'neutral'}
            />
            <ErrorStatCard
              label="今日系统错误"
              value={formatCount(app.todayErrors)}
              tone={app.todayErrors ? 'danger' : 'neutral'}
            />
          </div>
          {categoryBreakdown.length > 0 && <CategoryChips entries={categoryBreakdown} {...choice} />}
        </>
      )}
    </AdminQueryState>
  </>
);

const ErrorStatCard = ({
  label,
  value,
  detail,
  tone,
}: {
  label: string;
  value: string;
  detail?: string;
  tone: Tone;
}) => (
  <div className={mergeClassNames('min-h-21 rounded-lg border px-4 py-3 wrap-anywhere', TONES[tone])}>
    <p className="text-2xl font-semibold tabular-nums">{value}</p>
    <p className="text-foreground text-xs">{label}</p>
    {detail && <p className="text-2xs text-muted tabular-nums">{detail}</p>}
  </div>
);

const CategoryChips = ({
  entries,
  category: chosen,
  onCategoryClick,
}: CategoryChoice & { entries: ErrorMonitorStats['categoryBreakdown'] }) => (
  <AdminPanel title="错误分类分布（点击快速筛选）">
    <div className="flex flex-wrap gap-2">
      {entries.map(({ category, failCount }) => (
        <button
          key={category}
          type="button"
          aria-pressed={category === chosen}
          data-testid={`em-category-chip-${category}`}
          onClick={() => onCategoryClick(category)}
          className="hover:bg-raised/60 aria-pressed:border-accent/40 aria-pressed:bg-accent-soft aria-pressed:text-accent flex min-h-8 items-center gap-2 rounded-md border pr-1.5 pl-2.5 text-xs transition-colors"
        >
          {LLM_ERROR_CATEGORIES.label(category)}
          <AdminBadge variant={category === chosen ? 'default' : 'destructive'}>{formatCount(failCount)}</AdminBadge>
        </button>
      ))}
    </div>
  </AdminPanel>
);
