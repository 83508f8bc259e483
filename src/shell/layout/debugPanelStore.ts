import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { asJson, localValue } from '#core/device/localValue.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { shape } from '#core/lib/shape.ts';
import { type Platform, runtimeConfig } from '#core/platform/runtime.ts';
import { desktopMediaQuery, useMediaQuery } from '#shell/navigation/layoutMode.tsx';
import { useIsStaff } from '#shell/staff.ts';
import { useViewportWidth } from './viewport.ts';

const DEBUG_PANEL_MIN_WIDTH = 280;
const DEBUG_PANEL_MAX_WIDTH = 720;
export const DEBUG_PANEL_DEFAULT_WIDTH = 360;
/** Stays free beside the docked panel. */
const MIN_PAGE_WIDTH = 240;
const DEBUG_TOOLS_PLATFORMS: readonly Platform[] = ['web', 'tauri'];

export function clampDebugPanelWidth(width: number, viewportWidth = Infinity): number {
  const largest = Math.max(0, Math.min(DEBUG_PANEL_MAX_WIDTH, viewportWidth - MIN_PAGE_WIDTH));
  const wanted = Number.isFinite(width) ? Math.round(width) : DEBUG_PANEL_DEFAULT_WIDTH;
  return Math.min(largest, Math.max(DEBUG_PANEL_MIN_WIDTH, wanted));
}

const readSettings = shape({
  enabled: Boolean,
  width: (value) => clampDebugPanelWidth(Number(value ?? NaN)),
});
type DebugPanelSettings = ReturnType<typeof readSettings>;

interface DebugPanelState extends DebugPanelSettings {
  setEnabled: (enabled: boolean) => void;
  toggleEnabled: () => void;
  setWidth: (width: number) => void;
  reset: () => void;
}

const defaults = readSettings({});

const stored = localValue(`${storageKeys.settings}-debug-panel`, asJson(readSettings), defaults);

/** Whether staff have the debug panel beside the screen, and how wide it is docked. */
export const DebugPanelStore = createStore<DebugPanelState>()((set, get) => {
  const change = (settings: Partial<DebugPanelSettings>) => {
    const { enabled, width } = { ...get(), ...settings };
    stored.set({ enabled, width });
    set({ enabled, width });
  };
  return {
    ...stored.get(),
    setEnabled: (enabled) => change({ enabled }),
    toggleEnabled: () => change({ enabled: !get().enabled }),
    setWidth: (width) => change({ width: clampDebugPanelWidth(width) }),
    reset: () => change(defaults),
  };
});

/** The debug tools are for staff, outside the phone shell. */
export const canUseAdminDebugTools = ({ isAdmin, platform }: { isAdmin: boolean; platform: Platform }): boolean =>
  isAdmin && DEBUG_TOOLS_PLATFORMS.includes(platform);

/** Where the debug panel stands on this screen; null where it is not offered. */
export function useDebugPanelPlace(): 'docked' | 'floating' | null {
  const isAdmin = useIsStaff();
  const isWide = useMediaQuery(desktopMediaQuery);
  if (!canUseAdminDebugTools({ isAdmin, platform: runtimeConfig.platform })) return null;
  return isWide ? 'docked' : 'floating';
}

/** What the docked panel takes from the page's width. */
export function useDockedDebugWidth(): number {
  const viewportWidth = useViewportWidth();
  const enabled = useStore(DebugPanelStore, (s) => s.enabled);
  const width = useStore(DebugPanelStore, (s) => s.width);
  return useDebugPanelPlace() === 'docked' && enabled ? clampDebugPanelWidth(width, viewportWidth) : 0;
}
