/** A ref for what appears outside the window: it is scrolled to when it mounts. */
export function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
