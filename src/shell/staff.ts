import { useStore } from 'zustand';
import { AuthStore } from '#core/session/authStore.ts';
import { readTokenClaims } from '#core/session/claims.ts';

const ADMIN_ROLES = ['ADMIN', 'SUPER_ADMIN'];

/**
 * Whether to show what is meant for staff. The token's own role wins over the user's record. The token is not verified
 * here: what staff may do is the backend's decision.
 */
export function isAdminUser({ token, role }: { token?: string | null; role?: string | null }): boolean {
  const claimed = readTokenClaims(token ?? null).role;
  return ADMIN_ROLES.includes((claimed ?? role ?? '').toUpperCase());
}

export const useIsStaff = (): boolean =>
  useStore(AuthStore, ({ token, user }) => isAdminUser({ token, role: user?.role }));
