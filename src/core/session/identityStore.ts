import { createStore } from 'zustand/vanilla';
import { getCurrentUser } from '#core/api/account.ts';
import { isRefusal } from '#core/http/apiError.ts';
import { api } from '#core/http/request.ts';
import { optionalNumber, text } from '#core/lib/read.ts';
import { inField, shape } from '#core/lib/shape.ts';
import { AuthStore } from './authStore.ts';
import { readTokenClaims } from './claims.ts';
import { clearGuestToken, clearTokenPair, getAccessToken, getGuestToken } from './tokens.ts';
import type { CurrentUser, Identity } from './types.ts';

export interface IdentityState {
  identity: Identity;
  /** Whether it is settled who is using the application. */
  hydrated: boolean;
  /** Settles the identity from the stored tokens. Never fails. */
  hydrate: () => Promise<void>;
  loginAsUser: (user: CurrentUser, accessToken: string | null) => void;
  signOut: () => void;
  /** Refetches what a guest may still do. Never fails. */
  refreshCapabilities: () => Promise<void>;
}

function userIdentity(user: CurrentUser, accessToken: string | null): Identity {
  const { sessionId = '', ...claims } = readTokenClaims(accessToken);
  const role = user.role ?? claims.role;
  return { kind: 'user', userId: user.id, sessionId, ...(role && { role }) };
}

/** Falls back to the stored user if the request gets no answer, but not if it is refused. */
async function loadUser(): Promise<CurrentUser | null> {
  try {
    return await getCurrentUser();
  } catch (error) {
    return getAccessToken() && !isRefusal(error) ? AuthStore.getState().user : null;
  }
}

const readCapabilities = shape({ 'chat.send-message': shape({ remaining: optionalNumber }) });
const readGuest = shape({ guestAccountId: text, nickname: text, capabilities: readCapabilities });

async function loadGuest(): Promise<Identity | null> {
  try {
    return { kind: 'guest', ...readGuest(await api.get('/guest/me')) };
  } catch (error) {
    if (isRefusal(error)) clearGuestToken();
    return null;
  }
}

/** Who is using the application: nobody, a user or a guest. */
export const IdentityStore = createStore<IdentityState>()((set, get) => ({
  identity: { kind: 'none' },
  hydrated: false,

  async hydrate() {
    const before = get().identity;
    const user = getAccessToken() && (await loadUser());
    const guest = !user && getGuestToken() ? await loadGuest() : null;
    // Somebody has signed in or out meanwhile.
    if (get().identity !== before) return;
    set({ identity: user ? userIdentity(user, getAccessToken()) : (guest ?? { kind: 'none' }), hydrated: true });
  },

  loginAsUser: (user, accessToken) => set({ identity: userIdentity(user, accessToken), hydrated: true }),

  signOut() {
    void clearTokenPair();
    clearGuestToken();
    set({ identity: { kind: 'none' }, hydrated: true });
  },

  async refreshCapabilities() {
    if (get().identity.kind !== 'guest') return;
    try {
      const capabilities = inField('capabilities', readCapabilities)(await api.get('/guest/capabilities'));
      const { identity } = get();
      if (identity.kind === 'guest') set({ identity: { ...identity, capabilities } });
    } catch {
      // The guest keeps what was known.
    }
  },
}));
