import { useSyncExternalStore } from 'react';

/** How much of the window the on-screen keyboard covers. */
export function computeKeyboardInset(window: {
  innerHeight: number;
  visualViewport: { height: number; offsetTop: number } | null;
}): number {
  const { innerHeight, visualViewport } = window;
  return visualViewport ? Math.max(0, innerHeight - (visualViewport.height + visualViewport.offsetTop)) : 0;
}

/** What stands below the text box of a phone, and by how much the composer makes room for it. */
export function computeComposerLayout(state: { isFocused: boolean; panelOpen: boolean; keyboardInset: number }) {
  const { isFocused, panelOpen, keyboardInset } = state;
  if (panelOpen) return { mode: 'panel', bottomOffset: 0 };
  return isFocused && keyboardInset > 0
    ? { mode: 'keyboard', bottomOffset: keyboardInset }
    : { mode: 'idle', bottomOffset: 0 };
}

export const MIN_TEXT_HEIGHT = 30;
const MAX_TEXT_HEIGHT = 150;

/** A text takes at most two fifths of what can be seen on a phone. */
export const computeMaxTextHeight = (isDesktop: boolean, visibleHeight: number): number =>
  isDesktop || visibleHeight === 0 ? MAX_TEXT_HEIGHT : Math.max(MIN_TEXT_HEIGHT, Math.floor(visibleHeight * 0.4));

function followViewport(onChange: () => void) {
  const changes = new AbortController();
  const { signal } = changes;
  window.addEventListener('resize', onChange, { signal });
  window.visualViewport?.addEventListener('resize', onChange, { signal });
  window.visualViewport?.addEventListener('scroll', onChange, { signal });
  return () => changes.abort();
}

export const useKeyboardInset = (): number => useSyncExternalStore(followViewport, () => computeKeyboardInset(window));

export const useVisibleHeight = (): number =>
  useSyncExternalStore(followViewport, () => window.visualViewport?.height ?? window.innerHeight);
