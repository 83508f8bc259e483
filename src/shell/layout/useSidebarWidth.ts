import { useState } from 'react';
import { localValue } from '#core/device/localValue.ts';
import { usePointerDrag } from '#shell/ui/usePointerDrag.ts';
import { useDockedDebugWidth } from './debugPanelStore.ts';
import { useViewportWidth } from './viewport.ts';

const SIDEBAR_MIN_WIDTH = 64;
const SIDEBAR_MAX_WIDTH = 220;
const SIDEBAR_DEFAULT_WIDTH = 64;
/** Kept free for the page between the sidebar and a docked debug panel. */
const MIN_CONTENT_WIDTH = 606;
const DESKTOP_SIDEBAR_WIDTH_KEY = 'appShell:desktopSidebarWidth';

const clamp = (width: number, max = SIDEBAR_MAX_WIDTH) => Math.min(max, Math.max(SIDEBAR_MIN_WIDTH, width));

function readWidth(stored: string): number {
  const width = Math.round(Number(stored));
  if (!Number.isFinite(width)) throw new Error('Not a width');
  return clamp(width);
}

const storedWidth = localValue(DESKTOP_SIDEBAR_WIDTH_KEY, { read: readWidth, write: String }, SIDEBAR_DEFAULT_WIDTH);

/** The sidebar's width: what the user dragged it to, as far as the window has room. */
export function useSidebarWidth() {
  const room = useViewportWidth() - useDockedDebugWidth() - MIN_CONTENT_WIDTH;
  const maxWidth = clamp(room);
  const [preferred, setPreferred] = useState(storedWidth.get);
  const width = clamp(preferred, maxWidth);
  // Once narrowed by the window it stays so until it is dragged again.
  if (width !== preferred) setPreferred(width);

  const startDrag = usePointerDrag((press) => {
    press.preventDefault();
    let dragged = width;
    return {
      move({ x }) {
        dragged = clamp(width + x, maxWidth);
        setPreferred(dragged);
      },
      end: () => storedWidth.set(dragged),
    };
  });
  return { width, startDrag };
}
