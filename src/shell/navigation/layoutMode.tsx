import { createContext, useCallback, useContext, useSyncExternalStore, type ReactNode } from 'react';

export const DESKTOP_BREAKPOINT_PX = 768;
export const desktopMediaQuery = `(min-width: ${DESKTOP_BREAKPOINT_PX}px)`;

export type LayoutMode = 'desktop' | 'mobile';

const match = (query?: string): MediaQueryList | undefined => (query ? window.matchMedia?.(query) : undefined);

/** Without a query the browser is not asked, and nothing matches. */
export function useMediaQuery(query?: string): boolean {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const list = match(query);
      list?.addEventListener('change', onChange);
      return () => list?.removeEventListener('change', onChange);
    },
    [query],
  );
  return useSyncExternalStore(
    subscribe,
    () => match(query)?.matches ?? false,
    () => false,
  );
}

const LayoutModeContext = createContext<LayoutMode | null>(null);

/** Fixes the layout of everything below it; outside of a provider the viewport's width decides. */
export function LayoutModeProvider({ mode, children }: { mode: LayoutMode; children: ReactNode }) {
  return <LayoutModeContext value={mode}>{children}</LayoutModeContext>;
}

/** The provider's mode, null outside of one: for what belongs to the application's frame only. */
export const useLayoutModeContext = (): LayoutMode | null => useContext(LayoutModeContext);

export function useLayoutMode(): LayoutMode {
  const provided = useLayoutModeContext();
  const isWide = useMediaQuery(provided ? undefined : desktopMediaQuery);
  return provided ?? (isWide ? 'desktop' : 'mobile');
}

export const useIsDesktop = (): boolean => useLayoutMode() === 'desktop';
