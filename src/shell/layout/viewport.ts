import { useSyncExternalStore } from 'react';

function subscribe(onResize: () => void) {
  window.addEventListener('resize', onResize);
  return () => window.removeEventListener('resize', onResize);
}

export const useViewportWidth = (): number => useSyncExternalStore(subscribe, () => window.innerWidth);
export const useViewportHeight = (): number => useSyncExternalStore(subscribe, () => window.innerHeight);
