import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { limitedStorage } from '#core/testing/limitedStorage.ts';

beforeEach(() => {
  vi.resetModules();
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => void vi.unstubAllGlobals());

const user = { id: 'u1', nickname: '阿澜', avatarUrl: '/files/a.png' };

async function loadSession(shell?: Window['VeskShell']) {
  vi.stubGlobal('VeskShell', shell);
  return { ...(await import('./tokens.ts')), ...(await import('./authStore.ts')) };
}

function keychain() {
  const store = new Map<string, string>();
  const SecureStorage = {
    get: async ({ key }: { key: string }) => ({ value: store.get(key) ?? null }),
    set: async ({ key, value }: { key: string; value: string }) => void store.set(key, value),
    remove: async ({ key }: { key: string }) => void store.delete(key),
  };
  return { store, SecureStorage };
}

const record = () => (JSON.parse(localStorage.getItem('vesk-user') ?? '{}') as { state: unknown }).state;

test('a browser keeps the access token for the tab and the rest for the next visit', async () => {
  const { AuthStore } = await loadSession();
  await AuthStore.getState().setAuth(user, 'access', 'refresh', true);
  expect(sessionStorage.getItem('vesk_access_token')).toBe('access');
  expect(localStorage.getItem('vesk_refresh_token')).toBe('refresh');
  expect(record()).toMatchObject({ token: null, refreshToken: 'refresh', hasAgent: true, isAuthenticated: false });

  vi.resetModules();
  const next = (await loadSession()).AuthStore.getState();
  expect(next.user).toMatchObject({ id: 'u1', avatarUrl: `${location.origin}/files/a.png` });
  expect([next.token, next.refreshToken, next.isAuthenticated, next._hasHydrated]).toEqual([
    null,
    'refresh',
    false,
    true,
  ]);

  await next.clearAuth();
  expect([sessionStorage.length, localStorage.getItem('vesk_refresh_token')]).toEqual([0, null]);
  expect(record()).toMatchObject({ user: null, refreshToken: null });
});

test('a phone with a keychain keeps tokens nowhere else', async () => {
  localStorage.setItem('vesk_access_token', 'from before the keychain');
  const { store, SecureStorage } = keychain();
  const shell = { platform: 'ios', Plugins: { SecureStorage } };
  const { AuthStore, getAccessToken } = await loadSession(shell);
  expect(getAccessToken()).toBe('from before the keychain');
  await AuthStore.getState().setAuth(user, 'access', 'refresh');
  expect([...store.values()]).toEqual(['access', 'refresh']);
  expect(Object.keys(localStorage)).toEqual(['vesk-user']);
  expect(record()).toMatchObject({ token: null, refreshToken: null, isAuthenticated: true });

  vi.resetModules();
  const next = await loadSession(shell);
  expect(next.getAccessToken()).toBeNull();
  const { secureStorage } = await import('./secureStorage.ts');
  await secureStorage.preloadSecureStorage(['vesk_access_token', 'vesk_refresh_token']);
  expect([next.getAccessToken(), next.getRefreshTokenSync()]).toEqual(['access', 'refresh']);
  await next.clearTokenPair();
  expect([store.size, next.getAccessToken()]).toEqual([0, null]);
});

test('a refresh stores the new pair; a refused one leaves none', async () => {
  const { getAccessToken, getRefreshToken, runTokenRefresh } = await loadSession();
  const newTokens = { accessToken: 'a2', refreshToken: 'r2' };
  expect(await runTokenRefresh('r1', async () => newTokens)).toEqual({ success: true, newTokens });
  expect([getAccessToken(), await getRefreshToken()]).toEqual(['a2', 'r2']);

  expect(await runTokenRefresh('r2', () => Promise.reject(new Error('Refused')))).toEqual({
    success: false,
    error: 'Refused',
  });
  expect([getAccessToken(), await getRefreshToken()]).toEqual([null, null]);
});

test('a phone that will not forget its tokens signs nobody in again', async () => {
  const Preferences = { set: async () => {}, remove: () => Promise.reject(new Error('Locked')) };
  const { AuthStore } = await loadSession({ platform: 'android', Plugins: { Preferences } });
  await AuthStore.getState().setAuth(user, 'access', 'refresh');
  await expect(AuthStore.getState().clearAuth()).rejects.toThrow('Locked');
  expect(record()).toMatchObject({ user: null, refreshToken: null, isAuthenticated: false });
});

test('on a device without space a sign-in lasts as long as the page', async () => {
  for (const name of ['localStorage', 'sessionStorage']) vi.stubGlobal(name, limitedStorage(0));
  const { AuthStore, getAccessToken, getRefreshToken } = await loadSession();
  await AuthStore.getState().setAuth(user, 'access', 'refresh');
  expect([getAccessToken(), await getRefreshToken()]).toEqual(['access', 'refresh']);
  await AuthStore.getState().clearAuth();
  expect([getAccessToken(), await getRefreshToken()]).toEqual([null, null]);
});
