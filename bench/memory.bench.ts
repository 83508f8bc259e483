import config from '../playwright.config.ts';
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

test('Going ten times through 50 conversations', async ({ page, backend }) => {
  const user = await backend.signIn(page);
  const headers = { Authorization: `Bearer ${user.accessToken}` };
  for (let i = 1; i <= 50; i++) {
    const created = await page.request.post('/api/characters', { headers, data: { name: `Character ${i}` } });
    const { character } = (await created.json()) as { character: { id: string } };
    await page.request.get(`/api/conversations/with-character/${character.id}`, { headers });
  }
  const answer = await page.request.get('/api/conversations', { headers });
  const { conversations } = (await answer.json()) as { conversations: { id: string }[] };
  const ids = conversations.map(({ id }) => id);
  for (const id of ids) await backend.repeat(id, `Hello from ${id}. `.repeat(5), 40);

  await page.addInitScript(countWrites);
  await page.goto('/messages');
  const read = await countersOf(page);
  const devtools = await page.context().newCDPSession(page);
  const visitTimes = async (rounds: number) => {
    for (let i = 0; i < rounds; i++) await page.evaluate(visit, ids);
    await devtools.send('HeapProfiler.collectGarbage');
    return read();
  };
  const early = await visitTimes(2);
  const late = await visitTimes(8);
  for (const [what, counter] of [
    ['memory', 'JSHeapUsedSize'],
    ['nodes', 'Nodes'],
    ['listeners', 'JSEventListeners'],
  ] as const)
    expectAtMost(1.1, `${what}, in times of those after round 2`, (late[counter] ?? NaN) / (early[counter] ?? NaN));

  const longest = await page.evaluate(() => Math.max(...Object.values(localStorage).map(({ length }) => length)));
  const { waited, rash } = await page.evaluate(() => window.writes);
  expectAtMost(1001, 'thousand characters in the device’s copy of the answers', longest / 1000);
  expectAtMost(0, `times of ${waited + rash} that it was written without waiting for a quiet moment`, rash);
});
