import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { NetworkStatusStore } from '#core/status/networkStatus.ts';

const notices = {
  offline: { text: '网络连接已断开', look: 'bg-viewer text-white' },
  unreachable: { text: '网络连接不可用', look: 'bg-viewer text-white' },
  slow: { text: '网络较慢，请耐心等待', look: 'bg-warning text-on-state' },
  good: { text: '已恢复连接', look: 'bg-success text-on-state' },
};

const RECOVERY_NOTICE_MS = 300;

export function NetworkStatusBanner() {
  const state = useStore(NetworkStatusStore, ({ apiReachable, networkStatus }) => {
    if (!apiReachable) return 'unreachable';
    return networkStatus === 'online' ? 'good' : networkStatus;
  });
  const isBad = state !== 'good';
  const [isVisible, setIsVisible] = useState(isBad);
  if (isBad && !isVisible) setIsVisible(true);

  useEffect(() => {
    if (isBad) return undefined;
    const timer = setTimeout(() => setIsVisible(false), RECOVERY_NOTICE_MS);
    return () => clearTimeout(timer);
  }, [isBad]);

  if (!isVisible) return null;
  const { text, look } = notices[state];
  return (
    <p
      role="status"
      aria-live="polite"
      data-testid="offline-banner"
      className={mergeClassNames(
        'shrink-0 px-4 pt-[calc(var(--safe-top)+4px)] pb-1 text-center text-xs transition duration-300 starting:opacity-0',
        look,
      )}
    >
      {text}
    </p>
  );
}
