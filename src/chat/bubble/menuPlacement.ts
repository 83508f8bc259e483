import { clamp } from '#core/lib/clamp.ts';

export const MENU_WIDTH_PX = 148;
const ENTRY_PX = 40;
/** Around the entries, between menu and anchor, and to the edge of the window. */
const ROOM_PX = 44;
const GAP_PX = 12;

/** On a desktop the menu stands above its message; where there is no room, beside it. Never on it. */
export function placeMenu(asked: DOMRect, bubble: DOMRect, entryCount: number) {
  const height = entryCount * ENTRY_PX + ROOM_PX;
  if (bubble.top >= height) return { anchorRect: { left: asked.left, width: asked.width, top: bubble.top } };
  const fitsRight = bubble.right + MENU_WIDTH_PX + 2 * GAP_PX <= window.innerWidth;
  const left = fitsRight ? bubble.right + GAP_PX : bubble.left - GAP_PX - MENU_WIDTH_PX;
  return { anchorRect: { left, width: MENU_WIDTH_PX, top: Math.max(asked.top, height) }, showArrow: false };
}

const markClasses = ['rounded-lg', 'outline-2', 'outline-offset-2', 'outline-accent'];

/** Marks a message without rendering the list again. Returns the function that undoes it. */
export function markBubble(bubble: HTMLElement): () => void {
  bubble.classList.add(...markClasses);
  return () => bubble.classList.remove(...markClasses);
}

/**
 * On a phone the menu is a sheet over the newest messages, which can't be scrolled any higher: the rows move up until
 * the message is clear of it, or reaches the top of the list. Returns the function that undoes it.
 */
export function liftAboveSheet(bubble: HTMLElement, sheet: HTMLElement): (() => void) | undefined {
  const list = bubble.closest('[role=log]');
  const rows = list?.firstElementChild;
  if (!list || !(rows instanceof HTMLElement)) return undefined;
  const { top, bottom } = bubble.getBoundingClientRect();
  const roomAbove = Math.max(0, top - list.getBoundingClientRect().top - GAP_PX);
  rows.style.transition = 'translate var(--time-dialog) var(--glide)';
  rows.style.translate = `0 -${clamp(bottom + GAP_PX - sheet.offsetTop, 0, roomAbove)}px`;
  return () => rows.style.removeProperty('translate');
}
