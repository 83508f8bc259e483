import { useRef, type PointerEvent } from 'react';
import { usePointerDrag } from './usePointerDrag.ts';

interface LongPressOptions {
  ms?: number;
  /** The finger may tremble by this much. */
  slop?: number;
  /** For elements whose menu a mouse opens with its other button. */
  touchOnly?: boolean;
}

/** The finger that is still down when a menu opens, or at the end of a drag, must not press what lies under it. */
export function swallowNextClick(): void {
  const done = new AbortController();
  const listen = { capture: true, signal: done.signal };
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
    done.abort();
  };
  window.addEventListener('click', swallow, listen);
  for (const type of ['pointerdown', 'keydown']) window.addEventListener(type, () => done.abort(), listen);
}

/** Returns the onPointerDown of an element that does something when it is held. */
export function useLongPress(
  onLongPress: (element: HTMLElement, press: { clientX: number; clientY: number }) => void,
  { ms = 500, slop = 10, touchOnly = false }: LongPressOptions = {},
): (press: PointerEvent<HTMLElement>) => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  return usePointerDrag(({ currentTarget, clientX, clientY, pointerType }) => {
    if (touchOnly && pointerType !== 'touch') return;
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      swallowNextClick();
      onLongPress(currentTarget, { clientX, clientY });
    }, ms);
    return { slop, begin: () => false, move: () => {}, end: () => clearTimeout(timer.current) };
  });
}
