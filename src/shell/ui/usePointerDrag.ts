import { useEffect, useRef, type PointerEvent as ReactPointerEvent } from 'react';

/** How far the pointer has moved since it was pressed. */
export interface DragOffset {
  x: number;
  y: number;
}

export interface Drag {
  /** The press becomes a drag when it has moved further than this along either axis; until then it may be a tap. */
  slop?: number;
  /** The first move beyond `slop`. False gives the gesture up. */
  begin?: (offset: DragOffset) => boolean;
  /** False lets go of the pointer, wherever it is. */
  move: (offset: DragOffset, event: PointerEvent) => void | false;
  /** "cancelled" also when the browser takes the gesture over or the component goes away. */
  end?: (how: 'dragged' | 'tapped' | 'cancelled') => void;
}

/**
 * Returns the onPointerDown of an element that can be dragged. `start` is asked at each press: it says what the drag
 * does, or nothing where it must not begin.
 */
export function usePointerDrag(start: (press: ReactPointerEvent<HTMLElement>) => Drag | undefined) {
  const cancelRunning = useRef<() => void>(undefined);
  useEffect(() => () => cancelRunning.current?.(), []);

  return (press: ReactPointerEvent<HTMLElement>) => {
    const drag = press.button === 0 && press.isPrimary ? start(press) : undefined;
    if (!drag) return;
    const { slop = 0, begin, move, end } = drag;
    const { currentTarget: element, pointerId, clientX, clientY } = press;
    const listeners = new AbortController();
    let isDragged = false;

    const stop = (how: 'dragged' | 'tapped' | 'cancelled') => {
      if (listeners.signal.aborted) return;
      listeners.abort();
      end?.(how);
    };
    const onMove = (event: PointerEvent) => {
      if (event.pointerId !== pointerId) return;
      const offset = { x: event.clientX - clientX, y: event.clientY - clientY };
      if (!isDragged) {
        if (Math.max(Math.abs(offset.x), Math.abs(offset.y)) <= slop) return;
        // What a menu has covered in the meantime stays where it is.
        if (element.closest('[inert]') || begin?.(offset) === false) return stop('cancelled');
        isDragged = true;
        // Not before: a captured press would take the click from the button under it.
        element.setPointerCapture(pointerId);
      }
      if (move(offset, event) === false) stop('dragged');
    };
    const onEnd = (event: PointerEvent) => {
      if (event.pointerId === pointerId)
        stop(event.type !== 'pointerup' ? 'cancelled' : isDragged ? 'dragged' : 'tapped');
    };

    cancelRunning.current?.();
    cancelRunning.current = () => stop('cancelled');
    const { signal } = listeners;
    window.addEventListener('pointermove', onMove, { signal });
    window.addEventListener('pointerup', onEnd, { signal });
    window.addEventListener('pointercancel', onEnd, { signal });
  };
}
