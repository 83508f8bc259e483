import { expect, expectAtMost, test } from './support/fixtures.ts';
import { longTasksOfScrolling } from './support/tasks.ts';

test.use({ viewport: { width: 390, height: 844 }, serviceWorkers: 'block' });

const ROWS = 500;
const PAGE_SIZE = 20;
const sentence = '今天把抽屉里的东西又摸了一遍。';

/** The page of rows that a request asks for; its cursor is the number of the first. */
function pageOf(url: string) {
  const start = Number(new URL(url).searchParams.get('cursor'));
  const rows = Array.from({ length: PAGE_SIZE }, (_, i) => ({
    id: String(start + i),
    title: `Row ${start + i}`,
    createdAt: new Date(Date.now() - (start + i) * 8 * 3600_000).toISOString(),
  }));
  return { rows, nextCursor: start + PAGE_SIZE < ROWS ? String(start + PAGE_SIZE) : null };
}

test('Profiles that were visited before', async ({ page, backend }) => {
  const { conversations } = await backend.signIn(page, { conversations: [{ with: 'bojun' }] });
  await page.goto(`/messages/${conversations.bojun}`);
  await page.setViewportSize({ width: 1280, height: 800 });
  const steps = [
    { opens: 'chat-header-name', shows: page.getByTestId('profile-name') },
    { opens: 'desktop-sidebar-profile-avatar-link', shows: page.getByTestId('profile-user-name') },
    { opens: 'profile-user-info-area', shows: page.locator('[data-testid=profile-settings-btn-save]:enabled') },
  ];

  async function countUnpainted(timeout: number): Promise<number> {
    let count = 0;
    for (const { opens, shows } of steps) {
      await page.getByTestId(opens).click();
      await shows.waitFor({ timeout }).catch(() => count++);
    }
    await page.evaluate((length) => history.go(-length), steps.length);
    return count;
  }

  await countUnpainted(20_000);
  // From here on no request is answered, and all that is cached is old.
  await page.route('**/api/**', () => {});
  await page.clock.setFixedTime(Date.now() + 120_000);
  expectAtMost(0, 'pages wait for an answer before they are painted', await countUnpainted(3000));
});

test('500 notifications', async ({ page, backend, browser }) => {
  await backend.signIn(page);
  await page.route('**/api/notifications?*', (route) => {
    const { rows, nextCursor } = pageOf(route.request().url());
    const items = rows.map((row) => ({ ...row, body: sentence.repeat(2), category: 'mention', isRead: false }));
    return route.fulfill({ json: { items, nextCursor, nextCursorId: nextCursor } });
  });
  await page.goto('/profile/notifications');
  const rows = page.locator('button[data-testid^=notifications-item-]');
  for (let count = PAGE_SIZE; count < ROWS; count += PAGE_SIZE) {
    await expect(rows).toHaveCount(count);
    await page.getByTestId('notifications-load-more').dispatchEvent('click');
  }
  await expect(rows).toHaveCount(ROWS);

  expectAtMost(0, 'tasks of more than 50 ms in scrolling', await longTasksOfScrolling(browser, page, 50_000));
  await expect(rows.last()).toBeInViewport();
});

test('500 notebook entries', async ({ page, backend, browser }) => {
  await backend.signIn(page);
  await page.route('**/notebook/entries?*', (route) => {
    const { rows, nextCursor } = pageOf(route.request().url());
    const entries = rows.map((row) => ({ ...row, entryType: 'diary', content: sentence.repeat(9), tags: ['琴'] }));
    return route.fulfill({ json: { entries, nextCursor } });
  });
  await page.goto('/character/bojun/notebook');
  const entries = page.locator('[data-testid^=notebook-entry-]');
  await expect(entries).toHaveCount(PAGE_SIZE);

  // Further pages load on the way, and the gesture goes on meanwhile.
  let longTasks = 0;
  while ((await entries.count()) < ROWS) longTasks += await longTasksOfScrolling(browser, page, 30_000);
  expectAtMost(0, 'tasks of more than 50 ms in scrolling', longTasks);
});
