import { isDesktopShell, runtimeConfig } from '#core/platform/runtime.ts';
import { asText, localValue } from './localValue.ts';
import { storageKeys } from './storageKeys.ts';

/** This device as the backend sees it. */
export interface DeviceIdentity {
  platform: 'web' | 'ios' | 'android' | 'macos' | 'windows';
  deviceFingerprint: string;
  deviceName: string | null;
  appVersion: string;
}

const fingerprint = localValue(storageKeys.deviceFingerprint, asText, '');
const deviceId = localValue('vesk.deviceId.v1', asText, null);

// The browser offers UUIDs to secure pages only.
const newFingerprint = () =>
  (crypto as Partial<Crypto>).randomUUID?.() ?? `fp-${Math.random().toString(36).slice(2)}${Date.now().toString(36)}`;

/** Made once for a device. Where nothing can be stored, each call makes another. */
export function ensureDeviceFingerprint(): string {
  const stored = fingerprint.get();
  if (stored.length >= 8) return stored;
  const made = newFingerprint();
  fingerprint.set(made);
  return made;
}

const userAgent = () => (typeof navigator === 'undefined' ? '' : navigator.userAgent);

export function getDevicePlatform(): DeviceIdentity['platform'] {
  if (isDesktopShell()) return /windows/i.test(userAgent()) && !/mac os x/i.test(userAgent()) ? 'windows' : 'macos';
  const { platform } = runtimeConfig;
  return platform === 'ios' || platform === 'android' ? platform : 'web';
}

const deviceNames = [
  ['iPhone', 'iPhone'],
  ['iPad', 'iPad'],
  ['Android', 'Android'],
  ['Mac OS X', 'Mac'],
  ['Windows', 'Windows PC'],
] as const;

export function getDeviceName(): string | null {
  if (typeof navigator === 'undefined') return null;
  return deviceNames.find(([mark]) => userAgent().includes(mark))?.[1] ?? 'Web';
}

export const getAppVersion = (): string => runtimeConfig.appVersion;

export const getDeviceInfo = (): DeviceIdentity => ({
  platform: getDevicePlatform(),
  deviceFingerprint: ensureDeviceFingerprint(),
  deviceName: getDeviceName(),
  appVersion: getAppVersion(),
});

/** The id that the server gave this device. */
export const getStoredDeviceId = (): string | null => deviceId.get();

export function storeDeviceId(id: string): void {
  if (id) deviceId.set(id);
}
