import { persistedStore } from '#core/device/persistedStore.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { textOrNull } from '#core/lib/read.ts';
import { optionalRecord } from '#core/lib/shape.ts';
import { resolveMedia } from '#core/media/urls.ts';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { readCurrentUser } from './readUser.ts';
import { secureStorage } from './secureStorage.ts';
import { clearTokenPair, saveTokenPair } from './tokens.ts';
import type { CurrentUser } from './types.ts';

export interface AuthState {
  user: CurrentUser | null;
  token: string | null;
  refreshToken: string | null;
  hasAgent: boolean;
  isAuthenticated: boolean;
  _hasHydrated: boolean;
  setAuth: (user: CurrentUser, accessToken: string, refreshToken: string, hasAgent?: boolean) => Promise<void>;
  setTokens: (accessToken: string | null, refreshToken: string | null) => Promise<void>;
  clearAuth: () => Promise<void>;
  setHasHydrated: (value: boolean) => void;
  setHasAgent: (value: boolean) => void;
}

const signedOut = { user: null, token: null, refreshToken: null, hasAgent: false, isAuthenticated: false };

/** The signed-in user's record. Its tokens are a copy: the stored pair is the truth. */
export const AuthStore = persistedStore<AuthState>(
  (set) => ({
    ...signedOut,
    _hasHydrated: false,
    async setAuth(user, accessToken, refreshToken, hasAgent = false) {
      await saveTokenPair({ accessToken, refreshToken });
      set({ user: resolveMedia(user), token: accessToken, refreshToken, hasAgent, isAuthenticated: true });
    },
    async setTokens(accessToken, refreshToken) {
      await saveTokenPair({ accessToken, refreshToken });
      set({ token: accessToken, refreshToken });
    },
    async clearAuth() {
      // First: a phone's storage may refuse to forget, and nobody stays signed in for that.
      set(signedOut);
      await clearTokenPair();
    },
    setHasHydrated: (value) => set({ _hasHydrated: value }),
    setHasAgent: (value) => set({ hasAgent: value }),
  }),
  {
    key: storageKeys.userStore,
    keep({ user, token, refreshToken, hasAgent, isAuthenticated }) {
      const secure = secureStorage.isSecureStorageAvailable();
      const { isNativeShell } = runtimeConfig;
      return {
        user: user && resolveMedia(user),
        token: isNativeShell && !secure ? token : null,
        refreshToken: secure ? null : refreshToken,
        hasAgent,
        isAuthenticated: isNativeShell && isAuthenticated,
      };
    },
    restore: ({ user, token, refreshToken, hasAgent, isAuthenticated }) => ({
      user: optionalRecord(readCurrentUser)(user) ?? null,
      token: textOrNull(token),
      refreshToken: textOrNull(refreshToken),
      hasAgent: hasAgent === true,
      isAuthenticated: isAuthenticated === true,
    }),
  },
);

AuthStore.getState().setHasHydrated(true);
