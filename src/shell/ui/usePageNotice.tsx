import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { Toast } from '#core/status/toasts.ts';
import { TOAST_TYPE_STYLES, toastColumn, toastPill } from './toastStyles.ts';
import { useNotice } from './useNotice.ts';

interface PageNoticeProps {
  message: ReactNode;
  type?: Toast['type'];
  testId?: string;
}

/** One short message of a page; it takes no clicks. */
export function PageNotice({ message, type = 'info', testId }: PageNoticeProps) {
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

/**
 * The notice of a page, to be rendered anywhere in it, and the function that shows a message for `ms`.
 * Unlike a global toast (`showToast`) it goes with its page.
 */
export function usePageNotice(
  ms: number,
  testId?: string,
): [notice: ReactNode, show: (message: string | null) => void] {
  const [message, show] = useNotice(ms);
  return [<PageNotice key="notice" message={message} testId={testId} />, show];
}
