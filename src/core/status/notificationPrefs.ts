import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { asJson, localValue } from '#core/device/localValue.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { isRecord } from '#core/lib/read.ts';

export const defaultNotificationPrefs = {
  redDotFriendRequest: true,
  redDotMention: true,
  redDotSystem: true,
  soundOnArrive: false,
  vibrateOnArrive: false,
  pulseAnimation: true,
  systemPushEnabled: true,
};

export type NotificationPrefs = typeof defaultNotificationPrefs;

export const isValidNotificationPrefs = (value: unknown): value is NotificationPrefs =>
  isRecord(value) && Object.keys(defaultNotificationPrefs).every((field) => typeof value[field] === 'boolean');

const stored = localValue<NotificationPrefs>(
  storageKeys.notificationPrefs,
  asJson((value) => (isValidNotificationPrefs(value) ? value : defaultNotificationPrefs)),
  defaultNotificationPrefs,
);

/** How this device announces what arrives. The backend never learns of it. */
const prefsStore = createStore<NotificationPrefs>()(stored.get);

// Another tab has changed them.
window.addEventListener('storage', ({ key }) => {
  if (key === storageKeys.notificationPrefs) prefsStore.setState(stored.get());
});

export const getNotificationPrefs = (): NotificationPrefs => prefsStore.getState();

export const useNotificationPrefs = (): NotificationPrefs => useStore(prefsStore);

export function setNotificationPref(field: keyof NotificationPrefs, value: boolean): void {
  prefsStore.setState({ [field]: value });
  stored.set(prefsStore.getState());
}

export function resetNotificationPrefs(): void {
  prefsStore.setState(defaultNotificationPrefs, true);
  stored.clear();
}
