import type { Toast } from '#core/status/toasts.ts';

export const TOAST_TYPE_STYLES: Record<Toast['type'], string> = {
  error: 'border-destructive/40 bg-destructive-soft text-destructive',
  warning: 'border-warning/40 bg-warning-soft text-warning',
  info: 'border-accent/40 bg-floating text-foreground',
};

/** Where toasts stand: in the middle, under the page's header, over everything. They let clicks through. */
export const toastColumn =
  'pointer-events-none fixed inset-x-0 top-16 z-9999 flex flex-col items-center gap-2 px-4 text-center';

export const toastPill =
  'rounded-3xl border px-4 py-2 text-center text-2sm text-balance shadow-md transition-opacity duration-200 starting:opacity-0';
