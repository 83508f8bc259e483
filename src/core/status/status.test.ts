import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ChatRuntimeStore } from './chatRuntime.ts';
import { NetworkStatusStore } from './networkStatus.ts';
import { noteServiceTime, timeSince } from './serviceClock.ts';
import { showToast, ToastStore } from './toasts.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('five toasts stay, each for its time', () => {
  const messages = () => ToastStore.getState().toasts.map(({ message }) => message);
  for (const message of ['1', '2', '3', '4', '5', '6']) showToast('info', message, message === '6' ? 5000 : undefined);
  expect(messages()).toEqual(['2', '3', '4', '5', '6']);
  ToastStore.getState().dismiss(ToastStore.getState().toasts[0]?.id ?? '');
  vi.advanceTimersByTime(3000);
  expect(messages()).toEqual(['6']);
  vi.advanceTimersByTime(2000);
  expect(messages()).toEqual([]);
});

test('the backend counts as lost since its first missing answer', () => {
  const { reportApiNetworkError, reportApiSuccess } = NetworkStatusStore.getState();
  const first = Date.now();
  reportApiNetworkError();
  vi.advanceTimersByTime(5000);
  reportApiNetworkError();
  expect(NetworkStatusStore.getState()).toMatchObject({ apiReachable: false, lastApiErrorAt: first });
  reportApiSuccess();
  expect(NetworkStatusStore.getState()).toMatchObject({ apiReachable: true, lastApiErrorAt: null });
});

test('frames for a conversation in the background leave the one on screen alone', () => {
  const chat = ChatRuntimeStore.getState();
  chat.setConversationId('c1');
  chat.setReplyCueForConversation('c1', 'typing');
  const before = ChatRuntimeStore.getState();
  chat.appendStreamDeltaToConversation('c2', 'm9');
  chat.setIsAiThinkingForConversation('c2', true);
  chat.finalizeStreamForConversation('c2');
  chat.setConversationId('c1');
  expect(ChatRuntimeStore.getState()).toBe(before);

  chat.appendStreamDeltaToConversation('c1', 'm1');
  chat.setChatError('x');
  expect(ChatRuntimeStore.getState()).toMatchObject({ isStreaming: true, streamingMessageId: 'm1' });
  chat.resetStore();
  expect(ChatRuntimeStore.getState()).toMatchObject({ conversationId: null, isStreaming: false, chatError: 'x' });
});

test('notification preferences outlive the page until they are reset; a damaged record counts for nothing', async () => {
  const key = 'vesk.notifPrefs.v1';
  const load = () => {
    vi.resetModules();
    return import('./notificationPrefs.ts');
  };
  (await load()).setNotificationPref('soundOnArrive', true);
  const prefs = await load();
  (await load()).setNotificationPref('vibrateOnArrive', true);
  window.dispatchEvent(new StorageEvent('storage', { key }));
  expect(prefs.getNotificationPrefs().vibrateOnArrive).toBe(true);
  prefs.setNotificationPref('redDotSystem', false);
  const changed = { soundOnArrive: true, vibrateOnArrive: true, redDotSystem: false };
  expect((await load()).getNotificationPrefs()).toEqual({ ...prefs.defaultNotificationPrefs, ...changed });
  prefs.resetNotificationPrefs();
  expect([localStorage.getItem(key), prefs.getNotificationPrefs().soundOnArrive]).toEqual([null, false]);
  localStorage.setItem(
    key,
    JSON.stringify({ ...prefs.defaultNotificationPrefs, soundOnArrive: true, redDotSystem: 1 }),
  );
  expect((await load()).getNotificationPrefs()).toEqual(prefs.defaultNotificationPrefs);
});

test('on a device whose clock is slow, the age of a thing goes by the service’s clock', () => {
  const twoHours = 2 * 60 * 60_000;
  noteServiceTime(Date.now() + twoHours);
  expect(timeSince(Date.now())).toEqual({ minutes: 120, hours: 2, days: 0 });
  noteServiceTime(Date.now());
});
