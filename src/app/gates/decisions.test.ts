import { describe, expect, it } from 'vitest';
import {
  decideAdmin,
  decideEntry,
  decideHome,
  decideIdentity,
  decideOnboarding,
  decidePlatform,
  type Decision,
  type Visitor,
} from './decisions.ts';

const unknown: Visitor = { isKnown: false, kind: 'none', hasAccess: false };
const nobody: Visitor = { isKnown: true, kind: 'none', hasAccess: false };
const guest: Visitor = { isKnown: true, kind: 'guest', hasAccess: true };
const user: Visitor = { isKnown: true, kind: 'user', hasAccess: true };

const show = (decision: Decision) => (typeof decision === 'string' ? decision : decision.to);

it.each<[gate: string, decide: (visitor: Visitor) => Decision, nobody: string, guest: string, user: string]>([
  ['the start page in a browser', (v) => decidePlatform(v, false), 'pass', 'pass', 'pass'],
  ['the start page in a shell', (v) => decidePlatform(v, true), '/login', 'pass', 'pass'],
  ['home', decideHome, '/login', '/feed', '/messages'],
  ['the entry', (v) => decideEntry(v, null, 'https://vesk.test'), '/login', '/messages', '/messages'],
  ['the signed-in area', (v) => decideIdentity(v, null), '/__entry', '/login', 'pass'],
  ['the console for staff', (v) => decideAdmin(v, true, null), '/login', 'pass', 'pass'],
  ['the console for others', (v) => decideAdmin(v, false, null), '/login', '/messages', '/messages'],
])('%s: nobody %s, guest %s, user %s', (_gate, decide, ...expected) => {
  expect(decide(unknown)).toBe('wait');
  expect([nobody, guest, user].map((visitor) => show(decide(visitor)))).toEqual(expected);
});

it.each([
  ['/moments?post=1#top', '/moments?post=1#top'],
  ['moments', '/messages'],
  ['//evil.test/x', '/messages'],
  ['/\\evil.test', '/messages'],
  ['/.//evil.test', '/messages'],
  ['javascript:alert(1)', '/messages'],
  ['/login?next=/login', '/messages'],
])('leads on to %s only inside the application', (next, to) =>
  expect(decideEntry(user, next, 'https://vesk.test')).toEqual({ to }),
);

it('keeps the wanted path for after the sign-in', () =>
  expect(decideEntry(nobody, '/moments', 'https://vesk.test')).toEqual({ to: '/login?next=%2Fmoments' }));

describe('onboarding', () => {
  const done = { action: 'allow_pass', stage: 'completed' };
  it.each([
    [{ action: 'soft_remind' }, '/onboarding/form', false, 'pass'],
    [done, '/messages', false, 'pass'],
    [done, '/onboarding/form', false, '/messages'],
    [done, '/onboarding/salon', false, '/messages'],
    [done, '/onboarding/salon', true, 'pass'],
    [done, '/onboarding/pick', true, '/messages'],
    [{ action: 'force_form' }, '/onboarding/salon', true, '/onboarding/form'],
    [{ action: 'force_form' }, '/onboarding/form', false, 'pass'],
    [{ action: 'something_new' }, '/messages', false, '/onboarding/pick'],
  ])('%o on %s (salon entry: %s): %s', (decision, path, isSalonEntry, expected) =>
    expect(show(decideOnboarding(decision, path, isSalonEntry, null))).toBe(expected),
  );
});
