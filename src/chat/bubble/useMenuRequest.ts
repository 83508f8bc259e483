import type { MouseEvent } from 'react';
import { useLongPress } from '#shell/ui/useLongPress.ts';

const LONG_PRESS_MS = 420;

/** Handlers for an element whose menu opens at a click of the other mouse button or under a finger that stays. */
export function useMenuRequest(onOpen: ((anchor: DOMRect) => void) | undefined) {
  const onPointerDown = useLongPress((element) => onOpen?.(element.getBoundingClientRect()), {
    ms: LONG_PRESS_MS,
    touchOnly: true,
  });
  if (!onOpen) return {};
  return {
    onPointerDown,
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      // Some browsers ask for a menu under a resting finger, too: it is open by then.
      const { pointerType } = event.nativeEvent as Partial<PointerEvent>;
      if (pointerType !== 'touch') onOpen(new DOMRect(event.clientX, event.clientY, 0, 0));
    },
  };
}
