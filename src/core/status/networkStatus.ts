import { createStore } from 'zustand/vanilla';

export interface NetworkStatusState {
  networkStatus: 'online' | 'offline' | 'slow';
  wsConnected: boolean;
  apiReachable: boolean;
  /** When the backend stopped answering. */
  lastApiErrorAt: number | null;
  syncStatus: 'idle' | 'syncing' | 'error';
  lastSyncAt: number | null;
  lastSyncError: string | null;
  setNetworkStatus: (status: NetworkStatusState['networkStatus']) => void;
  setWsConnected: (value: boolean) => void;
  reportApiSuccess: () => void;
  reportApiNetworkError: () => void;
  reportSyncStart: () => void;
  reportSyncComplete: () => void;
  reportSyncError: (message: string) => void;
}

/** Whether the device is online, the backend answers, the socket is up, and how the last resync went. */
export const NetworkStatusStore = createStore<NetworkStatusState>()((set, get) => ({
  networkStatus: 'online',
  wsConnected: false,
  apiReachable: true,
  lastApiErrorAt: null,
  syncStatus: 'idle',
  lastSyncAt: null,
  lastSyncError: null,
  setNetworkStatus: (networkStatus) => set({ networkStatus }),
  setWsConnected: (wsConnected) => set({ wsConnected }),
  reportApiSuccess() {
    // Every answer comes through here: subscribers hear of changes only.
    if (!get().apiReachable) set({ apiReachable: true, lastApiErrorAt: null });
  },
  reportApiNetworkError: () =>
    set(({ lastApiErrorAt }) => ({ apiReachable: false, lastApiErrorAt: lastApiErrorAt ?? Date.now() })),
  reportSyncStart: () => set({ syncStatus: 'syncing', lastSyncError: null }),
  reportSyncComplete: () => set({ syncStatus: 'idle', lastSyncAt: Date.now() }),
  reportSyncError: (lastSyncError) => set({ syncStatus: 'error', lastSyncError }),
}));
