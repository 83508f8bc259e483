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
    const isLost = document.activeElement?.closest('[inert]');
    if (isLost) (last.current ?? element).focus({ preventScroll: true });
    return () => {
      const focused = document.activeElement;
      const isOurs = focused instanceof HTMLElement && element.contains(focused);
      last.current = isOurs && !focused.matches('input, textarea, [contenteditable]') ? focused : null;
    };
  }, [layer, isActive]);
}
