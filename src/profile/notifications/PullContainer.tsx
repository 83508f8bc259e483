import type { ReactNode } from 'react';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useTouchPullToRefresh } from '#shell/ui/useTouchPullToRefresh.ts';

const REFRESHING_HEIGHT_PX = 44;
const MAX_HEIGHT_PX = 60;

export function PullContainer({ onRefresh, children }: { onRefresh: () => Promise<unknown>; children: ReactNode }) {
  const { handlers, isRefreshing, pullDistance, pullProgress } = useTouchPullToRefresh({ onRefresh });
  const height = isRefreshing ? REFRESHING_HEIGHT_PX : Math.min(pullDistance, MAX_HEIGHT_PX);
  const hint = pullProgress >= 1 ? '松开刷新' : '下拉刷新';
  return (
    <div {...handlers} data-testid="notifications-pull-container" className="min-h-[70dvh]">
      {height > 0 && (
        <div
          data-testid="notifications-pull-indicator"
          style={{ height, opacity: pullProgress }}
          className="text-muted grid place-items-center overflow-hidden text-xs"
        >
          {isRefreshing ? <Spinner /> : hint}
        </div>
      )}
      {children}
    </div>
  );
}
