import { useLayoutEffect, useRef, type RefObject } from 'react';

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
    const isLost = focused?.closest('[inert]') || (last.current && focused === body);
    // With the frame, whose layout comes anyway: here it would force one of its own.
    const frame = requestAnimationFrame(() => {
      const hasMoved = document.activeElement !== focused && document.activeElement !== body;
      if (isLost && !hasMoved) (last.current ?? element).focus({ preventScroll: true });
    });
    return () => {
      cancelAnimationFrame(frame);
      const left = document.activeElement;
      const isOurs = left instanceof HTMLElement && element.contains(left);
      last.current = isOurs && !left.matches('input, textarea, [contenteditable]') ? left : null;
    };
  }, [layer, isActive]);
}
