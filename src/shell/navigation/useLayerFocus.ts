import { useLayoutEffect, useRef, type RefObject } from 'react';
import { afterNextPaint } from '#core/lib/async.ts';

/**
 * Keyboard and screen reader go along with the pages: into a page that opens, and back to where they were in the page
 * below. A text field is left alone, as its keyboard would cover the page.
 */
export function useLayerFocus(layer: RefObject<HTMLElement | null>, isActive: boolean): void {
  const last = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const element = layer.current;
    if (!isActive || !element) return undefined;
    const { activeElement: focused, body } = document;
    const isLost = focused?.closest('[inert], [data-page=under]') || (last.current && focused === body);
    // Here it would force a layout, and the paint would wait for it.
    const move = afterNextPaint(() => {
      const hasMoved = document.activeElement !== focused && document.activeElement !== body;
      if (isLost && !hasMoved) (last.current ?? element).focus({ preventScroll: true });
    });
    return () => {
      move.cancel();
      const left = document.activeElement;
      const isOurs = left instanceof HTMLElement && element.contains(left);
      last.current = isOurs && !left.matches('input, textarea, [contenteditable]') ? left : null;
    };
  }, [layer, isActive]);
}
