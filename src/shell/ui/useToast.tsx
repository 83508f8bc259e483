import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { Toast } from '#core/status/toasts.ts';
import { TOAST_TYPE_STYLES, toastColumn, toastPill } from './toastStyles.ts';
import { useNotice } from './useNotice.ts';

interface PageToastProps {
  message: ReactNode;
  type?: Toast['type'];
  testId?: string;
}

/** One short message of a page; it takes no clicks. */
export function PageToast({ message, type = 'info', testId }: PageToastProps) {
  if (!message) return null;
  return createPortal(
    <div data-above-overlays="" className={toastColumn}>
      <p role="status" data-testid={testId} className={mergeClassNames(toastPill, TOAST_TYPE_STYLES[type])}>
        {message}
      </p>
    </div>,
    document.body,
  );
}

/** The toast of a page, to be drawn anywhere in it, and the function that shows a message for `ms`. */
export function useToast(ms: number, testId?: string): [toast: ReactNode, show: (message: string | null) => void] {
  const [message, show] = useNotice(ms);
  return [<PageToast key="toast" message={message} testId={testId} />, show];
}
