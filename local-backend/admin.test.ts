// @vitest-environment node
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { DashboardOperations } from '#core/api/admin/dashboard.ts';
import type { AdminUserListItem } from '#core/api/admin/users.ts';
import { routes } from './api/all.ts';
import { guests, guestToken } from './server/sessions.ts';
import { connect, startService } from './testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const newClient = () => connect(service.place, randomUUID());
const forbidden = { statusCode: 403 };
const suspension = { status: 'SUSPENDED', reason: 'spam' };

test('every admin route refuses an ordinary user, a guest and a request without a token', async () => {
  const client = newClient();
  const user = await client.newUser();
  const guest = guests.put({ id: 'guest', deviceFingerprint: '', remaining: 1, createdAt: '' });
  const letIn: string[] = [];
  const adminRoutes = routes.filter(({ segments, access }) => segments.includes('admin') || access === 'staff');
  for (const { method, segments } of adminRoutes) {
    const route = `${method} /${segments.join('/')}`;
    const callers = [
      { name: 'user', token: user.accessToken, refusal: 403 },
      { name: 'guest', token: guestToken(guest), refusal: 403 },
      { name: 'nobody', token: undefined, refusal: 401 },
    ];
    for (const { name, token, refusal } of callers) {
      const { status } = await client.send(route, method === 'GET' ? undefined : {}, token);
      if (status !== refusal) letIn.push(`${name}: ${route}`);
    }
  }
  expect(letIn).toEqual(['user: POST /v1/admin/wechat-share/ticket']);
});

test('a suspended user loses socket, tokens and sign-in until they are restored', async () => {
  const client = newClient();
  const staff = await client.newUser({ role: 'ADMIN' });
  const { user, email, password, accessToken, refreshToken, call } = await client.newUser();
  const socket = client.openSocket(accessToken);
  await socket.until('AUTH_OK');
  expect(await staff.call(`GET /v1/admin/users/${user.id}`)).toMatchObject({ isOnline: true, sessionCount: 1 });

  await staff.call(`PATCH /v1/admin/users/${user.id}/status`, suspension);
  await socket.until('DEVICE_REVOKED');
  expect(await call('GET /users/me')).toMatchObject({ statusCode: 401 });
  expect(await client.call('POST /auth/refresh', { refreshToken })).toMatchObject({ statusCode: 401 });
  expect(await client.call('POST /auth/login', { email, password })).toMatchObject({ code: 'ACCOUNT_SUSPENDED' });

  await staff.call(`PATCH /v1/admin/users/${user.id}/status`, { status: 'ACTIVE', reason: 'appeal' });
  expect(await client.call('POST /auth/login', { email, password })).toMatchObject({ user: { id: user.id } });
  expect(await staff.call(`POST /v1/admin/users/${user.id}/logout`, {})).toEqual({ invalidatedSessions: 1 });
});

test('only a super administrator changes roles or acts on another one, and nobody on themselves', async () => {
  const client = newClient();
  const admin = await client.newUser({ role: 'ADMIN' });
  const chief = await client.newUser({ role: 'SUPER_ADMIN' });
  const other = await client.newUser();
  const pairs = [
    [admin, chief],
    [admin, admin],
    [chief, chief],
  ] as const;
  for (const [staff, { user }] of pairs) {
    expect(await staff.call(`PATCH /v1/admin/users/${user.id}/status`, suspension)).toMatchObject(forbidden);
    expect(await staff.call(`POST /v1/admin/users/${user.id}/logout`, {})).toMatchObject(forbidden);
    expect(await staff.call(`PATCH /v1/admin/users/${user.id}/role`, { role: 'USER' })).toMatchObject(forbidden);
  }
  const changeRole = `PATCH /v1/admin/users/${other.user.id}/role`;
  expect(await admin.call(changeRole, { role: 'ADMIN' })).toMatchObject(forbidden);

  // The token stays the same throughout.
  await chief.call(changeRole, { role: 'ADMIN' });
  expect(await other.call('GET /v1/admin/users')).toHaveProperty('data');
  await chief.call(changeRole, { role: 'USER' });
  expect(await other.call('GET /v1/admin/users')).toMatchObject(forbidden);
});

test('staff revoke another device of their own, but not the one in use', async () => {
  const [desk, phone] = [connect(service.place, 'desk'), connect(service.place, 'phone')];
  const staff = await desk.newUser({ role: 'ADMIN' });
  const onPhone = await phone.call('POST /auth/login', { email: staff.email, password: staff.password });
  const sockets = [desk.openSocket(staff.accessToken), phone.openSocket(String(onPhone['accessToken']))];
  const [here, there] = await Promise.all(
    sockets.map(async (each) => (await each.until('AUTH_OK')).at(-1)?.['deviceId']),
  );
  expect(await staff.call(`DELETE /v1/admin/devices/${String(here)}`)).toMatchObject(forbidden);
  await staff.call(`DELETE /v1/admin/devices/${String(there)}`);
  await sockets[1]?.until('DEVICE_REVOKED');
});

test('a device that reloads, opens a second tab or loses its connection stays on the same visit', async () => {
  const client = newClient();
  const staff = await client.newUser({ role: 'ADMIN' });
  const visitor = await client.newUser();
  const comeOnline = async () => {
    const socket = client.openSocket(visitor.accessToken);
    await socket.until('AUTH_OK');
    return socket;
  };
  const leave = async (socket: Awaited<ReturnType<typeof comeOnline>>) => {
    socket.close();
    await socket.until('closed');
  };
  const waitMinutes = (minutes: number) => client.call('POST /test/clock', { advance: minutes * 60_000 });
  const countVisits = async () => {
    const { userRows } = await staff.call<DashboardOperations>(`GET /v1/admin/dashboard/operations?q=${visitor.email}`);
    return userRows[0]?.sessionCount;
  };

  const firstTab = await comeOnline();
  await waitMinutes(5);
  const secondTab = await comeOnline();
  await Promise.all([leave(firstTab), leave(secondTab)]);
  await waitMinutes(0.5);
  await leave(await comeOnline());
  expect(await countVisits()).toBe(1);

  await waitMinutes(1);
  await comeOnline();
  expect(await countVisits()).toBe(2);
});

test('the users list filters and sorts', async () => {
  const staff = await newClient().newUser({ role: 'ADMIN' });
  const list = async (query: string) =>
    (await staff.call<{ data: Required<AdminUserListItem>[] }>(`GET /v1/admin/users?${query}`)).data;

  expect(await list('q=岚姐&role=SUPER_ADMIN')).toMatchObject([{ id: 'lan' }]);
  expect(await list('q=岚姐&status=SUSPENDED')).toEqual([]);
  expect(await list('maxTokens=-1')).toEqual([]);
  expect(await list(`q=${staff.email}&lastActiveBefore=2999-01-01`)).toEqual([]);
  const [first, second] = await list('sort=total_tokens&order=desc');
  expect(await list(`minTokens=${second?.totalTokens}&sort=total_tokens&order=asc`)).toEqual([second, first]);
});
