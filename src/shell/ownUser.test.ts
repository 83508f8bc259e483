import { QueryClient } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userTimeZone } from '#core/platform/timeZone.ts';
import { profileQuery } from './ownUser.ts';
import { isAdminUser } from './staff.ts';

beforeEach(() => localStorage.clear());
afterEach(() => void vi.unstubAllGlobals());

const tokenOf = (claims: object) => `.${btoa(JSON.stringify(claims))}.`;

it.each([
  [{ role: 'super_admin' }, true],
  [{ role: 'ADMIN', token: tokenOf({ role: 'USER' }) }, false],
  [{ role: 'ADMIN', token: tokenOf({}) }, true],
  [{ role: 'ADMIN', token: 'unreadable' }, true],
  [{ role: 'USER', token: tokenOf({ role: 'Admin' }) }, true],
  [{}, false],
])('knows staff: %j %s', (user, isStaff) => expect(isAdminUser(user)).toBe(isStaff));

it.each([
  ['keeps the user’s own', { timezone: 'America/New_York' }, 'America/New_York', undefined],
  ['tells the backend the device’s when it has none', {}, 'Asia/Shanghai', '{"timezone":"Asia/Shanghai"}'],
])('time zone: %s', async (_, profile, kept, sent) => {
  const backend = vi.fn<typeof fetch>(async () => new Response(JSON.stringify({ id: 'u', ...profile })));
  vi.stubGlobal('fetch', backend);
  vi.stubGlobal('navigator', { language: 'zh-CN', onLine: true });
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({
    ...new Intl.DateTimeFormat().resolvedOptions(),
    timeZone: 'Europe/Berlin',
  });
  const user = await new QueryClient().fetchQuery(profileQuery);
  expect(user).toMatchObject({ id: 'u', avatarUrl: null, avatarVariants: null });
  expect(userTimeZone.get()).toBe(kept);
  expect(backend.mock.calls.find(([, init]) => init?.method === 'PATCH')?.[1]?.body).toBe(sent);
});
