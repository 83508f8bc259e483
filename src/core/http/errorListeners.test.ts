import { afterEach, expect, it, vi } from 'vitest';
import { ToastStore } from '#core/status/toasts.ts';
import { addApiErrorListener, notifyApiErrorListeners, registerServerErrorToastListener } from './errorListeners.ts';

afterEach(() => void vi.useRealTimers());

it('shows the first three of a run of server errors, and every limit', () => {
  vi.useFakeTimers();
  const show = vi.spyOn(ToastStore.getState(), 'show');
  addApiErrorListener(() => {
    throw new Error('a broken listener');
  });
  registerServerErrorToastListener();
  registerServerErrorToastListener();
  for (const status of [500, 502, 404, 500, 500, 429]) notifyApiErrorListeners(status, {});
  expect(show.mock.calls.map(([type]) => type)).toEqual(['error', 'error', 'error', 'warning']);
  vi.advanceTimersByTime(30_000);
  notifyApiErrorListeners(500, {});
  expect(show).toHaveBeenCalledTimes(5);
});
