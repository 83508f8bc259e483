// The built application in Chromium, with a local service of its own.
import { spawn } from 'node:child_process';
import { type CDPSession, chromium, type Page } from '@playwright/test';
import type { FreshUser, UserWishes } from '../../local-backend/api/test.ts';
import { countRenders } from '../../tests/support/reader.ts';

const port = process.env['PORT'] ?? '3190';
const site = `http://localhost:${port}`;

export interface OpenPage {
  page: Page;
  devtools: CDPSession;
  user: FreshUser;
}

/** Starts service and browser for the time of `work`. */
export async function withApplication(
  work: (open: (wishes: UserWishes, path: (user: FreshUser) => string) => Promise<OpenPage>) => Promise<void>,
): Promise<void> {
  const env = { ...process.env, PORT: port, DATA: ':memory:', FOR_TESTS: '1', PACE: '0' };
  const service = spawn('node', ['local-backend/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  await new Promise((ready, fail) => {
    service.stdout.once('data', ready);
    service.once('exit', () => fail(new Error(`Nothing can be measured on port ${port}.`)));
  });
  const executablePath = process.env['CHROMIUM'];
  const browser = await chromium.launch(executablePath ? { executablePath } : { channel: 'chrome' });
  try {
    await work(async (wishes, path) => {
      const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
      const answer = await context.request.post(`${site}/api/test/users`, { data: wishes });
      const user = (await answer.json()) as FreshUser;
      const page = await context.newPage();
      await page.addInitScript(countRenders);
      await page.goto(`${site}/favicon.svg`);
      await page.evaluate(({ accessToken, refreshToken }) => {
        sessionStorage.setItem('vesk_access_token', accessToken);
        localStorage.setItem('vesk_refresh_token', refreshToken);
      }, user);
      await page.goto(site + path(user));
      return { page, devtools: await context.newCDPSession(page), user };
    });
  } finally {
    await browser.close();
    service.kill();
  }
}
