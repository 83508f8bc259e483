import { useEffect, useState, type RefObject } from 'react';
import { localValue } from '#core/device/localValue.ts';
import { usePointerDrag } from '#shell/ui/usePointerDrag.ts';

const CONVERSATION_LIST_WIDTH_KEY = 'chat:convListWidth';
const MIN_WIDTH = 192;
const MAX_WIDTH = 480;
const DEFAULT_WIDTH = 280;
/** Kept for the open conversation, the line between them included. */
const PANEL_ROOM = 390 + 1;

const clamp = (width: number, max = MAX_WIDTH) => Math.min(max, Math.max(MIN_WIDTH, width));

/** The widest list beside which the conversation has its room; it is never made narrower than its least width. */
const widestIn = (row: HTMLElement | null) => (row?.clientWidth ? clamp(row.clientWidth - PANEL_ROOM) : MAX_WIDTH);

function readWidth(stored: string): number {
  const width = Number(stored);
  if (!stored || !Number.isFinite(width)) throw new Error('Not a width');
  return clamp(width);
}

const storedWidth = localValue(CONVERSATION_LIST_WIDTH_KEY, { read: readWidth, write: String }, DEFAULT_WIDTH);

/** How wide the user has made the conversation list of a desktop. `row` holds the list and what stands beside it. */
export function useListWidth(row: RefObject<HTMLElement | null>) {
  const [width, setWidth] = useState(storedWidth.get);

  useEffect(() => {
    if (!row.current) return undefined;
    const observer = new ResizeObserver(() => setWidth((current) => Math.min(current, widestIn(row.current))));
    observer.observe(row.current);
    return () => observer.disconnect();
  }, [row]);

  const startDrag = usePointerDrag((press) => {
    press.preventDefault();
    let dragged = width;
    return {
      move({ x }) {
        dragged = clamp(width + x, widestIn(row.current));
        setWidth(dragged);
      },
      end: () => storedWidth.set(dragged),
    };
  });
  return { width, startDrag };
}
