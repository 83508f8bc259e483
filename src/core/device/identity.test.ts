import { afterEach, expect, test, vi } from 'vitest';
import { ensureDeviceFingerprint, getDeviceName } from './identity.ts';

afterEach(() => void vi.restoreAllMocks());

test('a device keeps its fingerprint; one too short to be ours is replaced', () => {
  localStorage.setItem('vesk.deviceFingerprint.v1', '1234567');
  const made = ensureDeviceFingerprint();
  expect(made).toHaveLength(36);
  expect(ensureDeviceFingerprint()).toBe(made);
  localStorage.setItem('vesk.deviceFingerprint.v1', '12345678');
  expect(ensureDeviceFingerprint()).toBe('12345678');
});

test.each([
  ['Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X)', 'iPad'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 'Mac'],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64)', 'Windows PC'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'Web'],
])('%s is called %s', (userAgent, name) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent);
  expect(getDeviceName()).toBe(name);
});
