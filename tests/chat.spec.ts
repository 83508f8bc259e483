import type { Page } from '@playwright/test';
import type { ServerMessagePage } from '#core/messages/types.ts';
import { expect, test } from './support/fixtures.ts';

/** What everybody has said, as it stands on the page. */
const said = (page: Page) => page.locator('[data-testid^=chat-msg-user-], [data-testid^=chat-msg-char-]');

async function send(page: Page, text: string) {
  await page.getByTestId('chat-input-box').fill(text);
  await page.getByTestId('chat-btn-send').click();
}

/** The page shows what the service has, each message once and in order, and waits for nothing more. */
async function expectSettled(page: Page, user: { accessToken: string }, conversationId: string, count: number) {
  const headers = { Authorization: `Bearer ${user.accessToken}` };
  await expect(async () => {
    const answer = await page.request.get(`/api/conversations/${conversationId}/messages`, { headers });
    const { messages } = (await answer.json()) as ServerMessagePage;
    expect(messages).toHaveLength(count);
    const paragraphs = messages.flatMap(({ content = '' }) => content.split(/\n\s*\n/));
    expect(await said(page).allTextContents()).toEqual(paragraphs);
    expect(await page.locator('.animate-spark, .animate-spin').count(), 'signs that something is going on').toBe(0);
  }).toPass({ timeout: 20_000 });
}

for (const [device, viewport] of Object.entries({
  phone: { width: 390, height: 844 },
  desktop: { width: 1280, height: 800 },
})) {
  test.describe(`on a ${device}`, () => {
    test.use({ viewport, hasTouch: device === 'phone' });

    test('a message and its answer appear and stay', async ({ page, backend }) => {
      const user = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
      const id = user.conversations['bojun'] ?? '';
      await page.goto('/messages');
      await page.getByTestId(`msg-list-item-${id}`).click();
      await send(page, '在吗');
      await expectSettled(page, user, id, 3);
      await page.reload();
      await expectSettled(page, user, id, 3);
    });
  });
}

test('what was said while the connection was gone stands in its place, once', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
  const id = user.conversations['bojun'] ?? '';
  // High enough for the whole conversation.
  await page.setViewportSize({ width: 1000, height: 3000 });
  await page.goto(`/messages/${id}`);
  await backend.socket({ dropAfterChunks: 3, refuseFor: 3000 });
  await send(page, '/paragraphs');
  await expect(said(page).filter({ hasText: '/paragraphs' })).toBeVisible();
  await expect(said(page).last(), 'the answer has begun').toHaveAttribute('data-testid', /^chat-msg-char-/);
  await backend.say(id, '第一句');
  await send(page, '你还在吗');
  await backend.say(id, '第二句');
  // The opening line, two messages with their answers, and what was said unasked.
  await expectSettled(page, user, id, 7);
});
