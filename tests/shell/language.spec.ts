import { expect, test } from '../support/fixtures.ts';

test.use({ locale: 'zh-CN' });

test('the page speaks the browser’s language until the reader chooses another', async ({ page }) => {
  await page.goto('/login');
  const submit = page.getByTestId('login-btn-submit');
  await expect(submit).toHaveText('登录 / 注册');
  await page.getByTestId('login-btn-lang-toggle').click();
  await expect(page.locator('html')).toHaveAttribute('lang', 'en');
  await expect(submit).toHaveText('Log in / Sign up');
  await page.reload();
  await expect(submit).toHaveText('Log in / Sign up');
});
