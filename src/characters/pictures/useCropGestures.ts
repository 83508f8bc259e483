import { useEffect, useEffectEvent, useRef, type KeyboardEvent, type PointerEvent } from 'react';
import type { CropMove } from './cropMoves.ts';

interface Point {
  x: number;
  y: number;
}

const KEY_STEP = 0.05;
const ZOOM_PER_WHEEL_PIXEL = 0.002;

const keyMoves: Readonly<Record<string, Point>> = {
  ArrowLeft: { x: -KEY_STEP, y: 0 },
  ArrowRight: { x: KEY_STEP, y: 0 },
  ArrowUp: { x: 0, y: -KEY_STEP },
  ArrowDown: { x: 0, y: KEY_STEP },
};

/** Where one or two fingers are, and how far apart. */
function gripOf(pointers: Map<number, Point>) {
  const [first = { x: 0, y: 0 }, second = first] = pointers.values();
  return {
    x: (first.x + second.x) / 2,
    y: (first.y + second.y) / 2,
    spread: Math.hypot(first.x - second.x, first.y - second.y),
  };
}

interface CropGestureOptions {
  /** The crop area's share of the frame's width and height. */
  areaShare: number;
  zoomsByWheel: boolean;
  onMove: (move: CropMove) => void;
}

/** Turns drags, pinches, the wheel and the arrow keys into moves. Returns the props of the frame's element. */
export function useCropGestures({ areaShare, zoomsByWheel, onMove }: CropGestureOptions) {
  const frame = useRef<HTMLDivElement>(null);
  const pointers = useRef(new Map<number, Point>());

  const zoom = useEffectEvent((event: WheelEvent) => {
    event.preventDefault();
    onMove({ x: 0, y: 0, scale: Math.exp(-event.deltaY * ZOOM_PER_WHEEL_PIXEL) });
  });
  useEffect(() => {
    const element = frame.current;
    if (!zoomsByWheel || !element) return undefined;
    // React's own wheel listener is passive: the dialog would scroll along.
    const onWheel = (event: WheelEvent) => zoom(event);
    element.addEventListener('wheel', onWheel, { passive: false });
    return () => element.removeEventListener('wheel', onWheel);
  }, [zoomsByWheel]);

  const track = ({ pointerId, clientX, clientY }: PointerEvent) =>
    pointers.current.set(pointerId, { x: clientX, y: clientY });
  const release = ({ pointerId }: PointerEvent) => pointers.current.delete(pointerId);

  return {
    ref: frame,
    onPointerDown(event: PointerEvent) {
      if (event.button !== 0) return;
      // A drag to the right must not also swipe the page back.
      event.stopPropagation();
      event.currentTarget.setPointerCapture(event.pointerId);
      track(event);
    },
    onPointerMove(event: PointerEvent) {
      if (!pointers.current.has(event.pointerId)) return;
      const from = gripOf(pointers.current);
      const to = gripOf(track(event));
      const { width, height } = event.currentTarget.getBoundingClientRect();
      onMove({
        x: (to.x - from.x) / Math.max(1, width * areaShare),
        y: (to.y - from.y) / Math.max(1, height * areaShare),
        scale: from.spread > 0 ? to.spread / from.spread : 1,
      });
    },
    onPointerUp: release,
    onPointerCancel: release,
    onLostPointerCapture: release,
    onKeyDown(event: KeyboardEvent) {
      const step = keyMoves[event.key];
      if (!step) return;
      event.preventDefault();
      onMove({ ...step, scale: 1 });
    },
  };
}
