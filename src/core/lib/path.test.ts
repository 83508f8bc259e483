import { expect, test } from 'vitest';
import { apiPath, queryString } from './path.ts';

test('an id from a link stays one segment', () => {
  expect(apiPath`/agents/${'a-1'}/guest-chat`).toBe('/agents/a-1/guest-chat');
  expect(apiPath`/agents/${'../onboarding/skip?'}/guest-chat`).toBe('/agents/..%2Fonboarding%2Fskip%3F/guest-chat');
  expect(() => apiPath`/agents/${'..'}/guest-chat`).toThrow();
});

test('absent values are left out of a query', () => {
  expect(queryString({ limit: 20, cursor: undefined, q: 'a b' })).toBe('?limit=20&q=a+b');
  expect(queryString({ cursor: undefined })).toBe('');
});
