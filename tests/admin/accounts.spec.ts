import type { Page } from '@playwright/test';
import type { FreshUser } from '../../local-backend/api/test.ts';
import { expect, test } from '../support/fixtures.ts';

const as = ({ accessToken }: FreshUser) => ({ headers: { Authorization: `Bearer ${accessToken}` } });

async function signInByForm(page: Page, { email, password }: FreshUser): Promise<void> {
  await page.getByTestId('login-input-phone').fill(email);
  await page.getByTestId('login-input-password').fill(password);
  await page.keyboard.press('Enter');
}

test('a suspended user is signed out at once, and gets in again only when restored', async ({ page, backend }) => {
  const staff = await backend.newUser({ role: 'ADMIN' });
  const account = await backend.signIn(page);
  const path = `/api/v1/admin/users/${account.user.id}`;
  const setStatus = (status: string) =>
    page.request.patch(`${path}/status`, { ...as(staff), data: { status, reason: '测试' } });
  await page.goto('/messages');
  await expect.poll(async () => (await page.request.get(path, as(staff))).json()).toMatchObject({ isOnline: true });

  await setStatus('SUSPENDED');
  await expect(page).toHaveURL(/\/login/);
  await page.getByTestId('login-switch-legacy').click();
  await signInByForm(page, account);
  await expect(page.getByText('账号已被停用')).toBeVisible();

  await setStatus('ACTIVE');
  await signInByForm(page, account);
  await expect(page).not.toHaveURL(/\/login/);
});

test('the console follows a change of role without a new sign-in', async ({ page, backend }) => {
  const chief = await backend.newUser({ role: 'SUPER_ADMIN' });
  const account = await backend.signIn(page);
  const setRole = (role: string) =>
    page.request.patch(`/api/v1/admin/users/${account.user.id}/role`, { ...as(chief), data: { role } });

  // Promoted while no tab is open, demoted while one is.
  await setRole('ADMIN');
  await page.goto('/messages');
  await page.locator('a[href="/admin"]').click();
  await expect(page.getByRole('button', { name: '查看今日上线用户明细' })).toBeVisible();

  await setRole('USER');
  expect((await page.request.get('/api/v1/admin/users', as(account))).status()).toBe(403);
  await expect(page).toHaveURL('/messages');
});
