/** The box in which the element scrolls. */
export function scrollerOf({ parentElement: parent }: HTMLElement): HTMLElement | null {
  if (!parent) return null;
  return ['auto', 'scroll'].includes(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
