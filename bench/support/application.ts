// The built application in Chromium, with a local service of its own.
import { spawn } from 'node:child_process';
import { type CDPSession, chromium, type Page } from '@playwright/test';
import type { FreshUser, UserWishes } from '../../local-backend/api/test.ts';

/** Counts what React draws: commits, components, and the components in each row of a message list. */
function countRenders() {
  const counts = { commits: 0, renders: 0, rows: {} as Record<string, number> };
  interface Fiber {
    tag: number;
    flags: number;
    child: Fiber | null;
    sibling: Fiber | null;
    alternate: Fiber | null;
    memoizedProps: Record<string, unknown> | null;
  }
  const visit = (now: Fiber, old: Fiber | null, rowAbove?: string) => {
    const row = (now.tag === 5 && (now.memoizedProps?.['data-message-id'] as string)) || rowAbove;
    if ([0, 1, 11, 14, 15].includes(now.tag) && now.flags & 1) {
      counts.renders++;
      if (row) counts.rows[row] = (counts.rows[row] ?? 0) + 1;
    }
    if (old && now.child === old.child) return;
    for (let child = now.child; child; child = child.sibling) visit(child, old && child.alternate, row);
  };
  const hook = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
    onCommitFiberRoot(_: number, { current }: { current: Fiber }) {
      counts.commits++;
      visit(current, current.alternate);
    },
  };
  /** For frames that seem to come from the service. */
  class KnownSocket extends WebSocket {
    constructor(url: string) {
      super(url);
      window.lastSocket = this;
    }
  }
  Object.assign(window, { counts, __REACT_DEVTOOLS_GLOBAL_HOOK__: hook, WebSocket: KnownSocket });
}

declare global {
  interface Window {
    counts: { commits: number; renders: number; rows: Record<string, number> };
    lastSocket: WebSocket;
  }
}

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
