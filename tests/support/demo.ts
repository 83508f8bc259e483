import type { Page } from '@playwright/test';
import { requestsOf, signInWithPassword } from './api.ts';

/** Their announcements count as seen. Demo users are shared: use a backend of the test's own. */
export async function signInAsDemoUser(page: Page, name: string) {
  const tokens = await signInWithPassword(page, { email: `${name}@vesk.test`, password: 'vesk-demo' });
  const { announcements } = await requestsOf(page, tokens)('GET /app/announcements/active');
  const seen = JSON.stringify(announcements.map(({ id }: { id: string }) => id));
  await page.evaluate((ids) => localStorage.setItem('vesk:dismissed-announcements', ids), seen);
  return tokens;
}
