import type { Page } from '@playwright/test';
import { requestsOf } from './console.ts';

export async function demoTokens(page: Page, name: string): Promise<{ accessToken: string; refreshToken: string }> {
  const data = { email: `${name}@vesk.test`, password: 'vesk-demo' };
  return (await page.request.post('/api/auth/login', { data })).json();
}

/** Their announcements count as seen. Demo users are shared: use a backend of the test's own. */
export async function signInAsDemoUser(page: Page, name: string) {
  const tokens = await demoTokens(page, name);
  const { announcements } = await requestsOf(page, tokens)('GET /app/announcements/active');
  await page.goto('/favicon.svg');
  await page.evaluate(
    ([refreshToken, seen]) => {
      localStorage.setItem('vesk_refresh_token', refreshToken);
      localStorage.setItem('vesk:dismissed-announcements', seen);
    },
    [tokens.refreshToken, JSON.stringify(announcements.map(({ id }: { id: string }) => id))] as const,
  );
}
