import { useEffect, useState, type RefObject } from 'react';
import { localValue } from '#core/device/localValue.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { usePointerDrag } from '#shell/ui/usePointerDrag.ts';

const CONVERSATION_LIST_WIDTH_KEY = 'chat:convListWidth';
const CONVERSATION_LIST_MIN_WIDTH = 192;
const CONVERSATION_LIST_MAX_WIDTH = 480;
const CONVERSATION_LIST_DEFAULT_WIDTH = 280;
/** Kept for the open conversation. */
export const MESSAGES_PANEL_MIN_WIDTH = 390;
const LINE_WIDTH = 1;

const clamp = (width: number, max = CONVERSATION_LIST_MAX_WIDTH) =>
  Math.min(max, Math.max(CONVERSATION_LIST_MIN_WIDTH, width));

/** The widest list beside which the conversation has its room; it is never made narrower than its least width. */
const widestIn = (row: HTMLElement | null) =>
  row?.clientWidth ? clamp(row.clientWidth - MESSAGES_PANEL_MIN_WIDTH - LINE_WIDTH) : CONVERSATION_LIST_MAX_WIDTH;

function readWidth(stored: string): number {
  const width = Number(stored);
  if (!stored || !Number.isFinite(width)) throw new Error('Not a width');
  return clamp(width);
}

const storedWidth = localValue(
  CONVERSATION_LIST_WIDTH_KEY,
  { read: readWidth, write: String },
  CONVERSATION_LIST_DEFAULT_WIDTH,
);

/** How wide the user has made the conversation list of a desktop. `row` holds the list and what stands beside it. */
export function useListWidth(row: RefObject<HTMLElement | null>) {
  const [width, setWidth] = useState(storedWidth.get);
  const isDesktop = useIsDesktop();

  useEffect(() => {
    if (!row.current || !isDesktop) return undefined;
    const observer = new ResizeObserver(() => setWidth((current) => Math.min(current, widestIn(row.current))));
    observer.observe(row.current);
    return () => observer.disconnect();
  }, [row, isDesktop]);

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
