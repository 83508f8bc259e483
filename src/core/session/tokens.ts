import {
  getPersistentItem,
  getPersistentItemSync,
  getSessionItemSync,
  removePersistentItem,
  removePersistentItemSync,
  removeSessionItemSync,
  setPersistentItem,
  setPersistentItemSync,
  setSessionItemSync,
} from '#core/device/kvStorage.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { rawMessageOf } from '#core/lib/messageOf.ts';
import { secureStorage } from './secureStorage.ts';
import type { TokenPair } from './types.ts';

const { accessToken: accessKey, refreshToken: refreshKey } = storageKeys;

// With the secure store, a copy in the plain layers can only stem from before it was in use. It still counts, until
// the next write removes it.

/** Tokens that a full storage refused: they last as long as the page. */
const unstored = new Map<string, string>();

export const getAccessToken = (): string | null =>
  secureStorage.secureGetSync(accessKey) ?? unstored.get(accessKey) ?? getSessionItemSync(accessKey);

export function setAccessToken(token: string | null): void {
  const secure = secureStorage.isSecureStorageAvailable();
  if (secure) void (token === null ? secureStorage.secureRemove(accessKey) : secureStorage.secureSet(accessKey, token));
  unstored.delete(accessKey);
  if (token === null || secure) return removeSessionItemSync(accessKey);
  try {
    setSessionItemSync(accessKey, token);
  } catch {
    unstored.set(accessKey, token);
  }
}

export const getRefreshToken = async (): Promise<string | null> =>
  (await secureStorage.secureGet(refreshKey)) ?? unstored.get(refreshKey) ?? (await getPersistentItem(refreshKey));

export const getRefreshTokenSync = (): string | null =>
  secureStorage.secureGetSync(refreshKey) ?? unstored.get(refreshKey) ?? getPersistentItemSync(refreshKey);

export async function setRefreshToken(token: string | null): Promise<void> {
  const secure = secureStorage.isSecureStorageAvailable();
  if (secure)
    await (token === null ? secureStorage.secureRemove(refreshKey) : secureStorage.secureSet(refreshKey, token));
  unstored.delete(refreshKey);
  if (token === null || secure) await removePersistentItem(refreshKey);
  else await setPersistentItem(refreshKey, token).catch(() => unstored.set(refreshKey, token));
}

export async function saveTokenPair({ accessToken, refreshToken }: TokenPair): Promise<void> {
  setAccessToken(accessToken);
  await setRefreshToken(refreshToken);
}

export const clearTokenPair = (): Promise<void> => saveTokenPair({ accessToken: null, refreshToken: null });

type TokenRefresh = { success: true; newTokens: TokenPair } | { success: false; error: string };

/** Trades the refresh token for a new pair. Any failure, the saving included, leaves no pair behind. */
export async function runTokenRefresh(
  refreshToken: string,
  request: (refreshToken: string) => Promise<Partial<TokenPair>>,
): Promise<TokenRefresh> {
  try {
    const { accessToken = null, refreshToken: next = null } = await request(refreshToken);
    const newTokens = { accessToken, refreshToken: next };
    await saveTokenPair(newTokens);
    return { success: true, newTokens };
  } catch (error) {
    await clearTokenPair();
    return { success: false, error: rawMessageOf(error) || 'Token refresh failed' };
  }
}

const guestTokenKey = 'vesk_guest_token';

export const getGuestToken = (): string | null => getPersistentItemSync(guestTokenKey);
export const setGuestToken = (token: string): Promise<void> => setPersistentItem(guestTokenKey, token);
export const clearGuestToken = (): void => removePersistentItemSync(guestTokenKey);
export const setGuestDeviceFingerprint = (fingerprint: string): void =>
  setPersistentItemSync('vesk_guest_device_fingerprint', fingerprint);
