import { useEffect, useEffectEvent } from 'react';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';

/** Calls back when the tab is hidden or closed while this page is the top one. */
export function useWhenHidden(onHidden: () => void): void {
  const isActive = usePageIsActive();
  const handleChange = useEffectEvent(() => {
    if (document.visibilityState === 'hidden') onHidden();
  });
  useEffect(() => {
    if (!isActive) return undefined;
    const listener = () => handleChange();
    document.addEventListener('visibilitychange', listener);
    return () => document.removeEventListener('visibilitychange', listener);
  }, [isActive]);
}
