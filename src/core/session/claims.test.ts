import { expect, it } from 'vitest';
import { decodeTokenClaims, readTokenClaims } from './claims.ts';

it('reads the claims of a token as the service writes it', () => {
  const payload = Buffer.from(JSON.stringify({ userId: '宁~?', sessionId: 's1', role: '' })).toString('base64url');
  expect(decodeTokenClaims(`x.${payload}.x`)).toEqual({ userId: '宁~?', sessionId: 's1' });
  expect(() => decodeTokenClaims('no token')).toThrow();
  expect(readTokenClaims('no token')).toEqual({});
});
