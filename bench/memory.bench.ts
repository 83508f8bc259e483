import type { Page } from '@playwright/test';
import config from '../playwright.config.ts';
import { requestsOf } from '../tests/support/api.ts';
import { countersOf, expectAtMost, test } from './support/fixtures.ts';

const { launchOptions } = config.use ?? {};
test.use({
  launchOptions: {
    ...launchOptions,
    // The machine code that the browser makes of busy functions is no memory of ours.
    args: [...(launchOptions?.args ?? []), '--js-flags=--no-sparkplug --no-maglev --no-turbofan'],
  },
});

declare global {
  interface Window {
    /** How often something long was put into the device's storage: in a quiet moment, or without waiting for one. */
    writes: { waited: number; rash: number };
  }
}

function countWrites() {
  window.writes = { waited: 0, rash: 0 };
  let kind: keyof typeof window.writes = 'rash';
  const wait = window.requestIdleCallback;
  window.requestIdleCallback = (work, options) =>
    wait((deadline) => {
      kind = 'waited';
      work(deadline);
      kind = 'rash';
    }, options);
  // oxlint-disable-next-line typescript/unbound-method -- below it gets its storage back
  const write = Storage.prototype.setItem;
  Storage.prototype.setItem = function (key, value) {
    if (value.length > 10_000) window.writes[kind]++;
    write.call(this, key, value);
  };
}

/** Opens one conversation after the other; what was said in each names its id. */
async function visit(ids: readonly string[]) {
  const frame = () => new Promise(requestAnimationFrame);
  const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
  for (const id of ids) {
    while (!find(`msg-list-item-${id}`)) {
      const list = find('msg-list-container');
      if (list) list.scrollTop = (list.scrollTop + 300) % (list.scrollHeight - list.clientHeight);
      await frame();
    }
    find(`msg-list-item-${id}`)?.click();
    while (!find('chat-msg-list')?.textContent.includes(id)) await frame();
  }
}

/** Compares what the page holds after the first rounds with what it holds after some more. */
async function expectNoGrowth(
  page: Page,
  { first, more }: { first: number; more: number },
  round: () => Promise<void>,
) {
  const read = await countersOf(page);
  const devtools = await page.context().newCDPSession(page);
  const afterRounds = async (rounds: number) => {
    for (let i = 0; i < rounds; i++) await round();
    // The first collection leaves a varying number of nodes, which the second one frees.
    await devtools.send('HeapProfiler.collectGarbage');
    await devtools.send('HeapProfiler.collectGarbage');
    return read();
  };
  const early = await afterRounds(first);
  const late = await afterRounds(more);
  for (const [what, counter] of [
    ['memory', 'JSHeapUsedSize'],
    ['nodes', 'Nodes'],
    ['listeners', 'JSEventListeners'],
  ] as const)
    expectAtMost(
      1.1,
      `${what}, in times of those after round ${first}`,
      (late[counter] ?? NaN) / (early[counter] ?? NaN),
    );
}

/** Opens every page of the console's navigation, each until it has loaded. */
async function tourConsole() {
  const pause = () => new Promise((done) => setTimeout(done, 200));
  for (const link of document.querySelectorAll<HTMLElement>('[data-testid=admin-sidebar] a[href^="/admin"]')) {
    link.click();
    do await pause();
    while (!link.ariaCurrent || document.querySelector('[aria-busy=true]'));
  }
}

test('Going three times through the console', async ({ page, backend }) => {
  await backend.signIn(page, { role: 'SUPER_ADMIN' });
  await page.goto('/admin');
  await page.getByTestId('admin-sidebar').waitFor();
  await expectNoGrowth(page, { first: 1, more: 2 }, () => page.evaluate(tourConsole));
});

test('Going ten times through 50 conversations', async ({ page, backend }) => {
  const ask = requestsOf(page, await backend.signIn(page));
  for (let i = 1; i <= 50; i++) {
    const { character } = await ask('POST /characters', { name: `Character ${i}` });
    await ask(`GET /conversations/with-character/${character.id}`);
  }
  const { conversations }: { conversations: { id: string }[] } = await ask('GET /conversations');
  const ids = conversations.map(({ id }) => id);
  for (const id of ids) await backend.repeat(id, `Hello from ${id}. `.repeat(5), 40);

  await page.addInitScript(countWrites);
  await page.goto('/messages');
  await expectNoGrowth(page, { first: 2, more: 8 }, () => page.evaluate(visit, ids));

  const longest = await page.evaluate(() => Math.max(...Object.values(localStorage).map(({ length }) => length)));
  const { waited, rash } = await page.evaluate(() => window.writes);
  expectAtMost(1001, 'thousand characters in the device’s copy of the answers', longest / 1000);
  expectAtMost(0, `times of ${waited + rash} that it was written without waiting for a quiet moment`, rash);
});
