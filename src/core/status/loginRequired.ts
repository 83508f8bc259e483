import { createStore } from 'zustand/vanilla';

interface LoginRequiredRequest {
  /** What the guest wanted to do. */
  capabilityCode: string;
}

interface LoginRequiredDialogState {
  isOpen: boolean;
  capabilityCode: string | null;
  open: (request: LoginRequiredRequest) => void;
  close: () => void;
}

/** Whether a guest is asked to sign in. */
export const LoginRequiredDialogStore = createStore<LoginRequiredDialogState>()((set) => ({
  isOpen: false,
  capabilityCode: null,
  open: ({ capabilityCode }) => set({ isOpen: true, capabilityCode }),
  close: () => set({ isOpen: false, capabilityCode: null }),
}));

export const openLoginRequiredDialog = (request: LoginRequiredRequest): void =>
  LoginRequiredDialogStore.getState().open(request);
