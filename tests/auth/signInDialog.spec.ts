import type { Page } from '@playwright/test';
import { expectAccessible } from '../support/axe.ts';
import { expect, test } from '../support/fixtures.ts';

test.use({ locale: 'zh-CN' });

/** What a guest's chat does when its free messages are used up. */
async function askToSignIn(page: Page) {
  await page.goto('/play/any');
  const title = page.getByTestId('upgrade-dialog-title');
  await expect(async () => {
    await page.evaluate(() => {
      const detail = { capabilityCode: 'friend.add-character', remaining: 0 };
      window.dispatchEvent(new CustomEvent('vesk:open-upgrade-dialog', { detail }));
    });
    await expect(title).toHaveText('想加更多角色？', { timeout: 500 });
  }).toPass();
  return title;
}

async function fill(page: Page, fields: Record<string, string>) {
  for (const [name, value] of Object.entries(fields)) await page.getByTestId(`upgrade-dialog-${name}`).fill(value);
}

test('a guest signs in from the dialog and goes on as the user', async ({ page, backend }) => {
  const user = await backend.newUser({ nickname: '阿屿' });
  const title = await askToSignIn(page);
  await expectAccessible(page);

  await page.getByTestId('upgrade-dialog-tab-email').click();
  await fill(page, { account: user.email, password: 'wrong-password' });
  await page.keyboard.press('Enter');
  await expect(page.getByTestId('upgrade-dialog-error')).toBeVisible();
  await fill(page, { password: user.password });
  await page.keyboard.press('Enter');
  await expect(title).toBeHidden();

  // On to a page for users, without a reload.
  await page.evaluate(() => {
    history.pushState({ idx: 1 }, '', '/feed');
    window.dispatchEvent(new PopStateEvent('popstate'));
  });
  await expect(page.getByTitle('阿屿')).toBeVisible();
  const deviceId = () => page.evaluate(() => localStorage.getItem('vesk.deviceId.v1'));
  await expect.poll(deviceId, 'the socket has let the device in').toBeTruthy();
});

test('an invited guest signs up with an e-mail address', async ({ page }) => {
  const title = await askToSignIn(page);
  await expect(page.getByTestId('upgrade-dialog-tab-invite')).toBeDisabled();
  await page.getByRole('button', { name: '没有账号？立即注册' }).click();
  await page.getByTestId('upgrade-dialog-tab-invite').click();
  await fill(page, { account: `${crypto.randomUUID()}@vesk.test`, password: 'long-enough', invite: 'BOOKS-26' });
  const answer = page.waitForResponse('**/auth/verification/send');
  await page.getByTestId('upgrade-dialog-send-code').click();
  const { debugCode } = (await (await answer).json()) as { debugCode: string };
  await expect(page.getByTestId('upgrade-dialog-send-code')).toHaveText(/^\d+s$/);
  await fill(page, { verify: debugCode });
  await page.getByTestId('upgrade-dialog-submit').click();
  await expect(title).toBeHidden();
});
