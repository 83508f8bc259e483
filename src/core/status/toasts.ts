import { createStore } from 'zustand/vanilla';

export interface Toast {
  id: string;
  type: 'error' | 'warning' | 'info';
  message: string;
  duration: number;
}

interface ToastState {
  /** At most five, oldest first. */
  toasts: Toast[];
  show: (type: Toast['type'], message: string, duration?: number) => void;
  dismiss: (id: string) => void;
}

let count = 0;

/** The short messages at the top of the screen. */
export const ToastStore = createStore<ToastState>()((set, get) => ({
  toasts: [],
  show(type, message, duration = 3000) {
    const id = `toast-${++count}`;
    set(({ toasts }) => ({ toasts: [...toasts.slice(-4), { id, type, message, duration }] }));
    setTimeout(() => get().dismiss(id), duration);
  },
  dismiss: (id) => set(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) })),
}));

export const showToast = (type: Toast['type'], message: string, duration?: number): void =>
  ToastStore.getState().show(type, message, duration);
