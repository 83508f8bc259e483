const DOUBLE_TAP_MS = 400;
const FINGER_PX = 24;

/** The last two taps in a row: a browser counts the clicks of a mouse, and not the taps of a finger. */
let taps: PointerEvent[] = [];
window.addEventListener(
  'pointerdown',
  (press) => (taps = press.pointerType === 'touch' ? [...taps.slice(-1), press] : []),
  { capture: true },
);

function isDoubleTap(): boolean {
  const [first, second] = taps;
  if (!first || !second || second.timeStamp - first.timeStamp > DOUBLE_TAP_MS) return false;
  return Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) < FINGER_PX;
}

/** Whether a click ends a double click or double tap: it would press what the first one has only just put there. */
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail > 1 || (detail === 1 && isDoubleTap());
