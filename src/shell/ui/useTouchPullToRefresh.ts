import { useEffect, useEffectEvent, useState } from 'react';

/** How far a finger must pull a list down for it to load anew. */
export const TOUCH_PULL_TRIGGER_PX = 80;
const MAX_PULL_PX = TOUCH_PULL_TRIGGER_PX * 1.5;

interface PullOptions {
  onRefresh: () => unknown;
  enabled?: boolean;
}

function isScrolledDown(target: EventTarget | null): boolean {
  for (let box = target instanceof Element ? target : null; box; box = box.parentElement) {
    if (box.scrollTop > 0) return true;
  }
  return false;
}

/**
 * Refreshes when a finger pulls down on the element that `handlers` is spread on, while all that scrolls around the
 * finger is at its top. The caller renders with every move: keep it small and give it the list as children.
 */
export function useTouchPullToRefresh({ onRefresh, enabled = true }: PullOptions) {
  const [host, setHost] = useState<HTMLElement | null>(null);
  const [pullDistance, setPullDistance] = useState(0);
  const [isRefreshing, setIsRefreshing] = useState(false);

  const refresh = useEffectEvent(() => {
    setIsRefreshing(true);
    void Promise.resolve()
      .then(onRefresh)
      .finally(() => setIsRefreshing(false));
  });

  useEffect(() => {
    if (!host || !enabled || isRefreshing) return undefined;
    let start: Touch | undefined;
    let distance = 0;

    const reset = () => {
      start = undefined;
      distance = 0;
      setPullDistance(0);
    };
    const begin = (event: TouchEvent) => {
      start ??= isScrolledDown(event.target) ? undefined : event.touches[0];
    };
    const move = (event: TouchEvent) => {
      const touch = event.touches[0];
      if (!start || !touch) return;
      const down = touch.clientY - start.clientY;
      // The first move decides: upwards it scrolls, sideways it belongs to a pager.
      if (distance === 0 && down < Math.abs(touch.clientX - start.clientX)) return reset();
      if (down <= 0) return;
      if (event.cancelable) event.preventDefault();
      distance = Math.min(down, MAX_PULL_PX);
      setPullDistance(distance);
    };
    const end = () => {
      if (distance >= TOUCH_PULL_TRIGGER_PX) refresh();
      reset();
    };

    // React's own touch listeners are passive, and could not keep the browser from scrolling.
    const listening = new AbortController();
    const { signal } = listening;
    host.addEventListener('touchstart', begin, { signal, passive: true });
    host.addEventListener('touchmove', move, { signal, passive: false });
    host.addEventListener('touchend', end, { signal });
    host.addEventListener('touchcancel', reset, { signal });
    return () => {
      listening.abort();
      reset();
    };
  }, [host, enabled, isRefreshing]);

  return {
    isRefreshing,
    pullDistance,
    pullProgress: isRefreshing ? 1 : Math.min(pullDistance / TOUCH_PULL_TRIGGER_PX, 1),
    handlers: { ref: setHost },
  };
}
