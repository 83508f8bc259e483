import type { Page } from '@playwright/test';
import type { FreshUser } from '../../local-backend/api/test.ts';
import { requestsOf } from '../support/api.ts';
import { expect, test } from '../support/fixtures.ts';

async function signInByForm(page: Page, { email, password }: FreshUser): Promise<void> {
  await page.getByTestId('login-input-phone').fill(email);
  await page.getByTestId('login-input-password').fill(password);
  await page.keyboard.press('Enter');
}

test('a suspended user is signed out at once, and gets in again only when restored', async ({ page, backend }) => {
  const asStaff = requestsOf(page, await backend.newUser({ role: 'ADMIN' }));
  const account = await backend.signIn(page);
  const path = `/v1/admin/users/${account.user.id}`;
  const setStatus = (status: string) => asStaff(`PATCH ${path}/status`, { status, reason: '测试' });
  await page.goto('/messages');
  await expect.poll(() => asStaff(`GET ${path}`)).toMatchObject({ isOnline: true });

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
  const setRole = (role: string) => requestsOf(page, chief)(`PATCH /v1/admin/users/${account.user.id}/role`, { role });

  // Promoted while no tab is open, demoted while one is.
  await setRole('ADMIN');
  await page.goto('/messages');
  await page.locator('a[href="/admin"]').click();
  await expect(page.getByRole('button', { name: '查看今日上线用户明细' })).toBeVisible();

  await setRole('USER');
  await requestsOf(page, account)('GET /v1/admin/users', undefined, { refusal: 403 });
  await expect(page).toHaveURL('/messages');
});
