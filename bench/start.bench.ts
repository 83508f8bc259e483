import type { Page } from '@playwright/test';
import { expect, expectAtMost, test } from './support/fixtures.ts';

const conversations = ['bojun', 'seven', 'kojo'].map((name) => ({ with: name, messages: 40 }));

/** What has come so far of script and style, in kB: without headers, or as it came over the network. */
const loadedCode = (page: Page, size: 'encodedBodySize' | 'transferSize' = 'encodedBodySize') =>
  page.evaluate((wanted) => {
    const files = performance.getEntriesByType('resource').filter(({ name }) => /\.(js|css)$/.test(name));
    return files.reduce((sum, file) => sum + (file as PerformanceResourceTiming)[wanted], 0) / 1000;
  }, size);

test('First start', async ({ page, backend, browser, baseURL }) => {
  const stranger = await browser.newPage({ baseURL });
  await stranger.goto('/login');
  await expect(stranger.getByTestId('login-btn-submit')).toBeVisible();
  expectAtMost(170, 'kB of script and style until one can sign in', await loadedCode(stranger));
  await stranger.close();

  const user = await backend.signIn(page, { conversations });
  await page.goto('/messages');
  await expect(page.getByTestId(`msg-list-item-${user.conversations['kojo']}`)).toBeVisible();
  expectAtMost(310, 'kB of script and style until the conversations are there', await loadedCode(page));
});

test('Next start', async ({ page, backend, context }) => {
  const user = await backend.signIn(page, { conversations });
  await page.goto(`/messages/${user.conversations['bojun']}`);
  const list = page.getByTestId(`msg-list-item-${user.conversations['kojo']}`);
  const message = page.getByTestId(/^chat-msg-char-/).last();
  await expect(message).toBeVisible();
  const text = (await message.textContent()) ?? '';
  // The device's copies are written when there is time.
  await page.waitForTimeout(2000);

  await page.reload();
  await expect(message).toHaveText(text);
  expectAtMost(0, 'kB of script and style loaded again', await loadedCode(page, 'transferSize'));
  const requests = await page.evaluate(() => {
    const [picture] = performance.getEntriesByName('first-contentful-paint');
    const asked = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/'));
    return asked.filter(({ startTime }) => startTime < (picture?.startTime ?? Infinity)).length;
  });
  expectAtMost(3, 'requests to the service before the first picture', requests);

  await context.route('**/api/**', () => {});
  await page.reload();
  const parts = [list, message.filter({ hasText: text })];
  const waiting = parts.map((part) =>
    part.waitFor({ timeout: 5000 }).then(
      () => 0,
      () => 1,
    ),
  );
  const missing = (await Promise.all(waiting)).filter(Boolean).length;
  expectAtMost(0, 'of list and last conversation are missing until an answer comes', missing);
});
