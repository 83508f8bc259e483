import { swallowNextClick } from '#shell/ui/useLongPress.ts';
import { type DragOffset, usePointerDrag } from '#shell/ui/usePointerDrag.ts';

/** How wide the actions behind a row are. */
const SWIPE_WIDTH_PX = 144;
/** Let go from here on, the row stays open. */
const SWIPE_OPEN_PX = 48;
/** From here on it is clear whether the row is swiped aside or the list scrolled. */
const SWIPE_AXIS_LOCK_DISTANCE_PX = 8;
/** A finger that trembles by this much has tapped all the same. */
const SWIPE_TAP_SLOP_X_PX = 16;
const SWIPE_TAP_SLOP_Y_PX = 10;

const isTap = ({ x, y }: DragOffset) => Math.abs(x) <= SWIPE_TAP_SLOP_X_PX && Math.abs(y) <= SWIPE_TAP_SLOP_Y_PX;

function isInside(element: Element | null, { clientX: x, clientY: y }: PointerEvent): boolean {
  const box = element?.getBoundingClientRect();
  return !box?.width || (x >= box.left && x <= box.right && y >= box.top && y <= box.bottom);
}

interface RowSwipe {
  isOpen: boolean;
  /** Whether the row follows the finger. */
  onMovingChange: (isMoving: boolean) => void;
  onOpenChange: (isOpen: boolean) => void;
  onTap: () => void;
}

/**
 * Returns the onPointerDown of a row that can be swiped aside by the width of the actions behind it. While it follows
 * the finger only its style changes; where it comes to rest is up to `isOpen`.
 */
export function useRowSwipe({ isOpen, onMovingChange, onOpenChange, onTap }: RowSwipe) {
  return usePointerDrag(({ currentTarget: row }) => {
    const start = isOpen ? -SWIPE_WIDTH_PX : 0;
    let offset: number | undefined;
    let hasTapped = false;
    return {
      slop: SWIPE_AXIS_LOCK_DISTANCE_PX - 1,
      begin({ x, y }) {
        const isSwipe = Math.abs(x) > Math.abs(y);
        if (isSwipe) onMovingChange(true);
        return isSwipe;
      },
      move(travel, event) {
        offset = Math.max(-SWIPE_WIDTH_PX, Math.min(start + travel.x, 0));
        row.style.cssText = `transition: none; translate: ${offset}px`;
        const staysHere = isInside(row.parentElement, event);
        hasTapped = staysHere && isTap(travel);
        return staysHere ? undefined : false;
      },
      end() {
        if (offset === undefined) return;
        row.style.cssText = '';
        onMovingChange(false);
        swallowNextClick();
        const staysOpen = offset <= -SWIPE_OPEN_PX;
        onOpenChange(staysOpen);
        // Held long enough, a finger that trembled has opened a menu over the row.
        if (hasTapped && !staysOpen && !row.closest('[inert]')) onTap();
      },
    };
  });
}
