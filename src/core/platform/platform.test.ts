import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  vi.resetModules();
  localStorage.clear();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const loadRuntime = async (shell?: Window['VeskShell']) => {
  vi.stubGlobal('VeskShell', shell);
  return import('./runtime.ts');
};

test('a shell is told apart from a browser', async () => {
  const browser = await loadRuntime();
  expect(browser.runtimeConfig).toMatchObject({ platform: 'web', isNativeShell: false });
  expect(browser.isNativePlatform()).toBe(false);
  expect(() => browser.resolveNativePlatformName()).toThrow('"web"');

  vi.resetModules();
  const phone = await loadRuntime({ platform: 'ios', Plugins: { Preferences: {} } });
  expect(phone.runtimeConfig).toMatchObject({ platform: 'ios', isNativeShell: true });
  expect(phone.getShellPlugin('Preferences')).toBeDefined();

  vi.resetModules();
  const desktop = await loadRuntime({ invoke: async () => null });
  expect(desktop.runtimeConfig).toMatchObject({ platform: 'tauri', isNativeShell: true });
});

test('the local key changes what the backend is told, not where the page runs', async () => {
  const { getClientPlatform, resolveNativePlatformName, runtimeConfig } = await loadRuntime({ platform: 'android' });
  localStorage.setItem('__force_platform', 'desktop');
  expect(getClientPlatform()).toBe('android');
  localStorage.setItem('__force_platform', 'ios');
  expect([getClientPlatform(), resolveNativePlatformName(), runtimeConfig.platform]).toEqual(['ios', 'ios', 'android']);
  localStorage.setItem('__force_platform', 'web');
  expect([getClientPlatform(), resolveNativePlatformName()]).toEqual(['web', 'android']);
});

test('debug lines stay out of production, and a line without data ends in an empty text', async () => {
  const debug = vi.spyOn(console, 'debug').mockReturnValue();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubEnv('VITE_APP_ENV', 'production');
  const { logger } = await import('./logger.ts');
  logger.debug('hidden');
  logger.warn('seen');
  expect(debug).not.toHaveBeenCalled();
  expect(warn).toHaveBeenCalledWith(expect.stringMatching(/^\[Vesk\] \[\d{4}-.*Z\] \[WARN\] seen$/), '');
});

test.each([
  { language: 'en-US', device: 'Europe/Berlin', sent: 'Europe/Berlin' },
  { language: 'zh-CN', device: 'Europe/Berlin', sent: 'Asia/Shanghai' },
  { language: 'zh-TW', device: 'Asia/Taipei', sent: 'Asia/Taipei' },
  { language: 'zh-CN', device: 'Europe/Berlin', chosen: 'Europe/Berlin', sent: 'Europe/Berlin' },
  { language: 'en-US', device: 'Europe/Berlin', chosen: 'Mars/Base', sent: null },
  { language: 'en-US', device: ' ', sent: null },
])('time zone $sent for $language in $device, chosen $chosen', async ({ language, device, chosen, sent }) => {
  const { getLocalTimeZone, userTimeZone } = await import('./timeZone.ts');
  const options = new Intl.DateTimeFormat().resolvedOptions();
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({ ...options, timeZone: device });
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(language);
  if (chosen) userTimeZone.set(chosen);
  expect(getLocalTimeZone()).toBe(sent);
});
