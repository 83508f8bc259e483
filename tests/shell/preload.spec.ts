import { expect, test } from '../support/fixtures.ts';
import { finger } from '../support/touch.ts';

test.use({ hasTouch: true });

for (const way of ['hovered', 'touched']) {
  test(`a page is fetched when its row is ${way}, and not before`, async ({ page, backend }) => {
    const { conversations } = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
    let isFetched = false;
    page.on('request', (request) => (isFetched ||= request.url().includes('SessionHistoryPage')));
    const address = `/messages/${conversations['bojun']}`;
    await page.goto(address);
    // Not with the mouse, which would rest where the rows slide by.
    await page.getByTestId('chat-header-menu-btn').press('Enter');
    const row = page.getByTestId('mode-history-row');
    await row.scrollIntoViewIfNeeded();
    await page.waitForLoadState('networkidle');
    expect(isFetched).toBe(false);

    if (way === 'hovered') await row.hover();
    else {
      const touch = await finger(page);
      await touch.press(
        await row.evaluate((element) => {
          const { x, y, width, height } = element.getBoundingClientRect();
          return { x: x + width / 2, y: y + height / 2 };
        }),
      );
    }
    await expect.poll(() => isFetched).toBe(true);
    await expect(page).toHaveURL(address);
  });
}

test('a page is fetched when a link to it is hovered', async ({ page, backend }) => {
  await backend.signIn(page, { role: 'ADMIN' });
  await page.goto('/feed');
  let isFetched = false;
  page.on('request', (request) => (isFetched ||= request.url().includes('AdminRoutes')));
  // The listener arrives shortly after the first screen.
  await expect(async () => {
    await page.mouse.move(600, 300);
    await page.getByTitle('管理后台').hover();
    expect(isFetched).toBe(true);
  }).toPass();
});
