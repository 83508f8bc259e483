import { useEffect } from 'react';
import { createStore } from 'zustand/vanilla';

interface ShellUiState {
  createEntrySheetOpen: boolean;
  adoptSheetOpen: boolean;
  adminDrawerOpen: boolean;
  /** The console's page in view takes the whole height and scrolls by itself. */
  adminFullHeight: boolean;
  setCreateEntrySheetOpen: (open: boolean) => void;
  setAdoptSheetOpen: (open: boolean) => void;
  setAdminDrawerOpen: (open: boolean) => void;
  setAdminFullHeight: (value: boolean) => void;
}

/** What a button anywhere opens at the root of the screen. */
export const ShellUiStore = createStore<ShellUiState>()((set) => ({
  createEntrySheetOpen: false,
  adoptSheetOpen: false,
  adminDrawerOpen: false,
  adminFullHeight: false,
  setCreateEntrySheetOpen: (createEntrySheetOpen) => set({ createEntrySheetOpen }),
  setAdoptSheetOpen: (adoptSheetOpen) => set({ adoptSheetOpen }),
  setAdminDrawerOpen: (adminDrawerOpen) => set({ adminDrawerOpen }),
  setAdminFullHeight: (adminFullHeight) => set({ adminFullHeight }),
}));

export function useAdminFullHeightLayout(): void {
  useEffect(() => {
    const { setAdminFullHeight } = ShellUiStore.getState();
    setAdminFullHeight(true);
    return () => setAdminFullHeight(false);
  }, []);
}
