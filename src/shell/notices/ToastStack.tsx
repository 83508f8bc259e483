import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { ToastStore, type Toast } from '#core/status/toasts.ts';
import { TOAST_TYPE_STYLES, toastColumn, toastPill } from '#shell/ui/toastStyles.ts';

/** The short messages that anything in the application may show; a click sends one away. */
export function ToastStack() {
  const toasts = useStore(ToastStore, (state) => state.toasts);
  if (!toasts.length) return null;
  return createPortal(
    <div data-above-overlays="" className={toastColumn}>
      {toasts.map((toast) => (
        <ToastItem key={toast.id} {...toast} />
      ))}
    </div>,
    document.body,
  );
}

const ToastItem = ({ id, type, message }: Toast) => (
  <button
    type="button"
    role="alert"
    aria-label={message}
    onClick={() => ToastStore.getState().dismiss(id)}
    className={mergeClassNames(toastPill, 'pointer-events-auto', TOAST_TYPE_STYLES[type])}
  >
    {message}
  </button>
);
