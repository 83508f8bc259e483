import type { Page } from '@playwright/test';
import type { ServerMessagePage } from '#core/messages/types.ts';
import { expect, test } from './support/fixtures.ts';

/** What everybody has said, as it stands on the page. */
const said = (page: Page) => page.locator('[data-testid^=chat-msg-user-], [data-testid^=chat-msg-char-]');

async function send(page: Page, text: string) {
  await page.getByTestId('chat-input-box').fill(text);
  await page.getByTestId('chat-btn-send').click();
}

for (const [device, viewport] of Object.entries({
  phone: { width: 390, height: 844 },
  desktop: { width: 1280, height: 800 },
})) {
  test.describe(`on a ${device}`, () => {
    test.use({ viewport, hasTouch: device === 'phone' });

    test('a message and its answer appear and stay', async ({ page, backend }) => {
      const { conversations } = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
      await page.goto('/messages');
      await page.getByTestId(`msg-list-item-${conversations.bojun}`).click();
      await send(page, '在吗');
      await expect(said(page).filter({ hasText: '在吗' })).toBeVisible();
      await expect(said(page).last(), 'the answer').toHaveAttribute('data-testid', /^chat-msg-char-/);
      await expect(page.locator('.animate-spark'), 'still being written').toHaveCount(0);

      const before = await said(page).allTextContents();
      await page.reload();
      await expect(said(page)).toHaveText(before);
    });
  });
}

test('what was said while the connection was gone stands in its place, once', async ({ page, backend }) => {
  const { conversations, accessToken } = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
  const id = conversations.bojun ?? '';
  // High enough for the whole conversation.
  await page.setViewportSize({ width: 1000, height: 3000 });
  await page.goto(`/messages/${id}`);
  await send(page, '/long');
  const answer = said(page).last();
  await expect(answer, 'has begun').toHaveAttribute('data-testid', /^chat-msg-char-/);

  await backend.socket({ drop: true, refuseFor: 3000 });
  await backend.say(id, '第一句');
  await send(page, '你还在吗');
  await backend.say(id, '第二句');

  await expect(async () => {
    const headers = { Authorization: `Bearer ${accessToken}` };
    const served = await page.request.get(`/api/conversations/${id}/messages`, { headers });
    const { messages } = (await served.json()) as ServerMessagePage;
    expect(messages, 'both answers among them').toHaveLength(7);
    const paragraphs = messages.flatMap(({ content = '' }) => content.split(/\n\s*\n/));
    expect(await said(page).allTextContents()).toEqual(paragraphs);
    expect(await page.locator('.animate-spark, .animate-spin').count(), 'signs that something is going on').toBe(0);
  }).toPass({ timeout: 20_000 });
});
