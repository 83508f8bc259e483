import { useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';

/** The router tells nobody of a new address before it has rendered it; these are the events that bring one. */
function subscribe(onChange: () => void): () => void {
  const listeners = new AbortController();
  for (const type of ['click', 'popstate']) window.addEventListener(type, onChange, { signal: listeners.signal });
  return () => listeners.abort();
}

/** True from the click that leads elsewhere until the next page has rendered; this one stays on screen meanwhile. */
export function useIsLeavingPage(): boolean {
  const { pathname } = useLocation();
  return useSyncExternalStore(subscribe, () => window.location.pathname !== pathname);
}
