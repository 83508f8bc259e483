import { expect, test } from '../support/fixtures.ts';

test('sticker packs come and go, and pictures become stickers', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
  await page.goto(`/messages/${user.conversations['bojun']}`);
  const stickers = page.getByTestId(/^sticker-item-/);
  await page.getByTestId('chat-btn-sticker').click();
  await page.getByTestId('sticker-tab-dawdle').click();
  await expect(stickers.first()).toBeVisible();

  await page.getByTestId('sticker-tab-store').click();
  await page.getByTestId('sticker-store-remove-dawdle').click();
  await expect(page.getByTestId('sticker-store-add-dawdle')).toBeVisible();
  await page.getByTestId('sticker-store-close').click();
  await page.getByTestId('chat-btn-sticker').click();
  await expect(page.getByTestId('sticker-picker-empty-action')).toHaveText('去表情商店');

  async function upload(...files: string[]) {
    const chooser = page.waitForEvent('filechooser');
    await page.getByTestId('sticker-upload-btn').click();
    await (await chooser).setFiles(files);
  }
  await upload('public/favicon-32x32.png', 'public/icon-192.png');
  await expect(stickers).toHaveCount(2);
  await stickers.first().click({ button: 'right' });
  await page.getByTestId('sticker-ctx-delete').click();
  await expect(stickers).toHaveCount(1);

  await backend.fault({ route: 'POST /stickers/upload', status: 413 });
  await upload('public/icon-512.png', 'public/apple-touch-icon.png');
  await expect(page.getByText(/^(图片上传失败|Failed to upload)/)).toBeVisible();
  await expect(stickers, 'only the first was refused').toHaveCount(2);
});

test('a picture of the chat becomes a sticker that can be sent', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
  await page.goto(`/messages/${user.conversations['bojun']}`);
  const chooser = page.waitForEvent('filechooser');
  await page.getByTestId('chat-btn-image').click();
  await (await chooser).setFiles('public/icon-192.png');
  await page.getByTestId('chat-btn-send').click();
  const sent = page.locator('[data-testid^=chat-msg-user-]');
  await expect(sent.getByTestId('chat-msg-send-status-sending')).toHaveCount(0);
  await sent.locator('img').first().click({ button: 'right' });
  await page.getByTestId('chat-msg-menu-collect-sticker').click();

  await page.getByTestId('chat-btn-sticker').click();
  await page.getByTestId('sticker-tab-favorites').click();
  await page.getByTestId(/^sticker-item-/).click();
  await expect(sent).toHaveCount(2);
  await expect(sent.last().getByTestId('chat-msg-send-status-sending')).toHaveCount(0);
  await page.reload();
  const sticker = sent.last().getByAltText('Sticker');
  await expect.poll(() => sticker.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
});
