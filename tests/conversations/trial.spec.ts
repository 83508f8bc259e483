import { expect, test } from '../support/fixtures.ts';

test('a trial chat gives back a text that could not be sent, and ends after ten messages with a link to sign in', async ({
  page,
  backend,
}) => {
  await backend.signIn(page);
  await page.goto('/chat/trial/qiuhe');
  const box = page.getByTestId('trial-input-box');
  const turns = page.locator('.bubble-own, .bubble-other');
  await backend.fault({ route: 'POST /agents/:id/guest-chat', status: 500 });
  await box.fill('你好');
  await box.press('Enter');
  await expect(page.getByText('网络错误，请稍后再试')).toBeVisible();
  await expect(box).toHaveValue('你好');
  await expect(turns).toHaveCount(0);

  for (let sent = 1; sent <= 10; sent++) {
    await box.fill(`第 ${sent} 句`);
    await box.press('Enter');
    await expect(turns).toHaveCount(2 * sent);
    await expect(page.getByText('登录后无限畅聊')).toBeVisible({ visible: sent >= 5 && sent < 10 });
  }
  await expect(page.getByText('试聊次数已用完')).toBeVisible();
  await page.reload();
  await expect(page.getByRole('link', { name: '登录 / 注册，继续聊天' })).toBeVisible();
  await expect(turns).toHaveCount(20);
});
