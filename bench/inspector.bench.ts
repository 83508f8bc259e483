import { expect, expectAtMost, test } from './support/fixtures.ts';
import { countLongTasks } from './support/tasks.ts';

test('Inspecting a conversation of 500 messages', async ({ page, backend, browser }) => {
  const user = await backend.signIn(page, { role: 'ADMIN', conversations: [{ with: 'bojun' }] });
  const chat = user.conversations['bojun'] ?? '';
  await backend.repeat(chat, 'The piano is in tune again.', 500);
  let requests = 0;
  page.on('request', (request) => {
    if (request.url().endsWith('/annotations')) requests++;
  });
  await page.goto(`/admin/users/_/conversations/${chat}/messages`);
  const rating = page.getByTestId(/^admin-conv-msg-annotation-/).last();
  await expect(rating.getByRole('button').first()).toBeEnabled();
  await page.waitForTimeout(500);
  expectAtMost(12, 'annotations asked for on opening', requests);

  await rating.hover();
  const longTasks = await countLongTasks(browser, page, async () => {
    for (let step = 0; step < 100; step++) {
      await page.mouse.wheel(0, -450);
      await page.waitForTimeout(30);
    }
  });
  await expect(rating).not.toBeInViewport();
  expectAtMost(0, 'long tasks while scrolling', longTasks);
});
