import { type RefObject, useEffect, useRef, useState } from 'react';
import { swallowNextClick } from '#shell/ui/useLongPress.ts';
import { usePointerDrag } from '#shell/ui/usePointerDrag.ts';

const PULL_REFRESH_TRIGGER_PX = 72;
const PULL_REFRESH_MAX_PX = 108;
/** Where the content waits while the refresh runs. */
const PULL_REFRESH_HOLD_PX = 56;
/** The content lags behind the finger. */
const PULL_SHARE = 0.6;
/** A finger that moves no more has tapped. */
const PULL_SLOP_PX = 10;

export type PullPhase = 'idle' | 'pulling' | 'armed' | 'refreshing';

interface PullOptions {
  scroller: RefObject<HTMLElement | null>;
  onRefresh: () => Promise<unknown>;
  isDisabled: boolean;
  onPull: () => void;
}

/**
 * A list that is pulled down at its top loads anew. The content follows the finger by its style alone; the component
 * renders again only when the phase changes.
 */
export function usePullToRefresh({ scroller, onRefresh, isDisabled, onPull }: PullOptions) {
  const content = useRef<HTMLDivElement>(null);
  const [phase, setPhase] = useState<PullPhase>('idle');
  const press = useRef<{ x: number; y: number }>(undefined);

  // A browser that has begun to scroll keeps the finger to itself: a pull must be claimed with its first move.
  useEffect(() => {
    const box = scroller.current;
    const claim = (event: TouchEvent) => {
      const [touch] = event.touches;
      if (!touch || !press.current || !box || box.scrollTop > 0) return;
      const down = touch.clientY - press.current.y;
      if (down > 0 && down >= Math.abs(touch.clientX - press.current.x)) event.preventDefault();
    };
    box?.addEventListener('touchmove', claim, { passive: false });
    return () => box?.removeEventListener('touchmove', claim);
  }, [scroller]);

  const rest = (offset: number) => {
    if (content.current) content.current.style.cssText = offset ? `translate: 0 ${offset}px` : '';
  };

  const startPull = usePointerDrag(({ currentTarget: box, clientX: x, clientY: y }) => {
    press.current = undefined;
    if (isDisabled || phase === 'refreshing' || box.scrollTop > 0) return undefined;
    press.current = { x, y };
    let pull = 0;
    const refresh = async () => {
      setPhase('refreshing');
      rest(PULL_REFRESH_HOLD_PX);
      // A failed load shows by itself.
      await onRefresh().catch(() => {});
      setPhase('idle');
      rest(0);
    };
    return {
      slop: PULL_SLOP_PX,
      begin(offset) {
        const isPull = offset.y > 0 && offset.y >= Math.abs(offset.x);
        if (isPull) onPull();
        return isPull;
      },
      move(offset) {
        const isAtTop = box.scrollTop <= 0;
        pull = isAtTop ? Math.max(0, Math.min(Math.round(offset.y * PULL_SHARE), PULL_REFRESH_MAX_PX)) : 0;
        if (content.current) content.current.style.cssText = `transition: none; translate: 0 ${pull}px`;
        setPhase(pull >= PULL_REFRESH_TRIGGER_PX ? 'armed' : pull > 0 ? 'pulling' : 'idle');
        return isAtTop ? undefined : false;
      },
      end(how) {
        press.current = undefined;
        // Nothing to put back; and any change of state here would hold up the paint of the chat that was tapped.
        if (how === 'tapped') return;
        if (how === 'dragged') swallowNextClick();
        if (pull >= PULL_REFRESH_TRIGGER_PX) return void refresh();
        setPhase('idle');
        rest(0);
      },
    };
  });

  return { content, phase, startPull };
}
