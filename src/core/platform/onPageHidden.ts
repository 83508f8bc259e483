/**
 * For what has to be stored before a phone drops the page, or somebody closes it: a hidden page may never run again.
 * Gives what ends it.
 */
export function onPageHidden(store: () => void): () => void {
  const storeIfHidden = () => {
    if (document.visibilityState === 'hidden') store();
  };
  document.addEventListener('visibilitychange', storeIfHidden);
  return () => document.removeEventListener('visibilitychange', storeIfHidden);
}
