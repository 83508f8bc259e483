/** Tells the screen in view that its own navigation item was pressed: lists go back to their top. */
export function reactivateTab(tab: string): void {
  window.dispatchEvent(new CustomEvent('vesk:tab-reactivate', { detail: { tab } }));
}
