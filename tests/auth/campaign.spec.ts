import { expectAccessible } from '../support/axe.ts';
import { expect, test } from '../support/fixtures.ts';

test.use({
  viewport: { width: 360, height: 640 },
  colorScheme: 'dark',
  permissions: ['clipboard-read', 'clipboard-write'],
});

test('a stranger answers on a phone, meets a companion, rewrites and shares it', async ({ page, backend }) => {
  await page.goto('/play/wechat-buddy');
  await expect(page.getByTestId('wechat-buddy-fortune-play')).toHaveCSS('color-scheme', 'light');
  await page.getByTestId('fortune-start').click();
  await page.getByTestId('birth-year').selectOption('1990');
  await page.getByTestId('birth-month').selectOption('1');
  await page.getByTestId('birth-day').selectOption('31');
  await page.getByTestId('birth-month').selectOption('4');
  await expect(page.getByTestId('birth-next'), 'April has no 31st').toBeDisabled();
  await page.getByTestId('birth-day').selectOption('30');
  await page.getByTestId('birth-hour').selectOption('子时 (23:00-01:00)');
  await expectAccessible(page);
  await page.getByTestId('birth-next').click();
  for (const choice of ['0-I', '1-N', '2-T']) await page.getByTestId(`mbti-${choice}`).click();
  await expect(page.getByText('INT_')).toBeVisible();
  await page.getByTestId('mbti-3-J').click();
  await expectAccessible(page);

  await backend.fault({ route: 'PATCH /v1/marketing-play-sessions/:id/input', answer: 'half' });
  await page.getByTestId('fortune-generate').click();
  await expect(page.getByRole('alert')).toContainText('网络好像断了');
  await page.getByTestId('fortune-generate').click();
  await expect(page.getByRole('heading', { name: '清醒卷王' })).toBeFocused();
  await expect(page.getByText('子时 · 金+水 · INTJ')).toBeVisible();
  const companion = page.getByRole('region', { name: '你的天命伴侣' });
  await expect(companion).toContainText('石磊');
  await page.getByTestId('soulmate-gender-female').click();
  await expect(companion).toContainText('石瑾');

  await page.getByTestId('soulmate-edit').click();
  await expect(page.getByTestId('soulmate-save')).toBeDisabled();
  await page.getByTestId('soulmate-edit-extraRules').fill('  叫我小名');
  await expectAccessible(page);
  await page.getByTestId('soulmate-gender-male').click();
  await expect(companion).toContainText('石磊');
  await page.getByTestId('soulmate-gender-female').click();
  await page.getByTestId('soulmate-save').click();
  await expect(page.getByText('叫我小名', { exact: true })).toBeVisible();

  await page.getByTestId('fortune-share').click();
  await page.getByTestId('share-save-image').click();
  await expect(page.getByText('长按分享卡片即可保存')).toBeInViewport();
  const picture = page.locator('img[src^="data:image/png"]');
  expect(await picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(900);
  await page.getByTestId('share-copy-link').click();
  await expect(page.getByText('链接已复制')).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(page.url());
  await expectAccessible(page);
  await page.goBack();
  await expect(page.getByText('叫我小名', { exact: true })).toBeVisible();
});

test('a campaign that does not exist says so', async ({ page }) => {
  await page.goto('/play/over');
  await expect(page.getByRole('heading', { name: '活动暂时不可访问' })).toBeVisible();
  await expect(page.getByText('活动不存在或未发布。')).toBeVisible();
});
