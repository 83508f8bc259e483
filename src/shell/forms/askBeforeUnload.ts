import { AuthStore } from '#core/session/authStore.ts';

/** Lets the browser ask before a reload or the closing of the tab if `wouldLose` says so. Gives what ends it. */
export function askBeforeUnload(wouldLose: () => boolean): () => void {
  const ask = (event: BeforeUnloadEvent) => {
    // A sign-out goes through, and leaves nothing for whoever comes next.
    if (!AuthStore.getState().user || !wouldLose()) return;
    event.preventDefault();
    event.returnValue = '';
  };
  window.addEventListener('beforeunload', ask);
  return () => window.removeEventListener('beforeunload', ask);
}
