import { nonEmptyText, isRecord } from '#core/lib/read.ts';
import type { AccessTokenClaims } from './types.ts';

let last: { token: string; claims: AccessTokenClaims } | undefined;

/** The claims of an access token, not verified: only the backend can do that. Throws on anything else. */
export function decodeTokenClaims(token: string): AccessTokenClaims {
  if (last?.token === token) return last.claims;
  const payload = atob((token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/'));
  const json = new TextDecoder().decode(Uint8Array.from(payload, (char) => char.charCodeAt(0)));
  const record: unknown = JSON.parse(json);
  if (!isRecord(record)) throw new Error('Not a token payload');
  const claims: AccessTokenClaims = {};
  for (const name of ['userId', 'sessionId', 'role'] as const) {
    const value = nonEmptyText(record[name]);
    if (value) claims[name] = value;
  }
  last = { token, claims };
  return claims;
}

/** Never throws: a missing or opaque token has no claims. */
export function readTokenClaims(token: string | null): AccessTokenClaims {
  try {
    return token ? decodeTokenClaims(token) : {};
  } catch {
    return {};
  }
}
