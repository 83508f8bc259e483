import { expectAtMost, test } from './support/fixtures.ts';

test.use({ serviceWorkers: 'block' });

/** The rows that lead from the hub to each page, and something on it that needs its data. */
const pages = [
  { way: [], shows: 'settings-devices-history-link' },
  { way: ['settings-item-proactive'], shows: 'settings-proactive-global-toggle' },
  { way: ['settings-item-channels'], shows: 'channel-row-app' },
  { way: ['settings-item-api-config'], shows: 'api-config-package-summary-chat.private' },
  { way: ['settings-item-api-config', 'api-config-nav-models'], shows: 'api-model-target-chat.private' },
];

test('Settings pages that were visited before', async ({ page, backend }) => {
  await backend.signIn(page);
  await page.goto('/settings');

  async function countUnpainted(timeout: number): Promise<number> {
    let count = 0;
    for (const { way, shows } of pages) {
      for (const row of way) await page.getByTestId(row).click();
      await page
        .getByTestId(shows)
        .waitFor({ timeout })
        .catch(() => count++);
      for (let steps = way.length; steps > 0; steps--) await page.goBack();
    }
    return count;
  }

  await countUnpainted(20_000);
  // From here on no request is answered.
  await page.route('**/api/**', () => {});
  await page.getByTestId('settings-item-theme').click();
  await page.goBack();
  expectAtMost(0, 'pages wait for an answer before they are painted', await countUnpainted(3000));
});
