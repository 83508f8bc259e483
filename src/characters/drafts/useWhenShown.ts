import { useEffect, useEffectEvent } from 'react';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';

/** Calls back when a tab that was hidden shows again, while this page is the top one. */
export function useWhenShown(onShown: () => void): void {
  const isActive = usePageIsActive();
  const handleChange = useEffectEvent(() => {
    if (document.visibilityState === 'visible') onShown();
  });
  useEffect(() => {
    if (!isActive) return undefined;
    const listener = () => handleChange();
    document.addEventListener('visibilitychange', listener);
    return () => document.removeEventListener('visibilitychange', listener);
  }, [isActive]);
}
