// How to write a measurement:
//
//   import { expectAtMost, test } from './support/fixtures.ts';
//
//   test('Opening a chat', async ({ page, backend }) => {
//     …
//     expectAtMost(2, 'requests', requests.length);
//   });
//
// Counts are the same on any machine: prefer them to times. Where it must be a time, compare two kinds of work that are
// done in turn. `npm run bench -- -g Opening` takes one measurement.
import type { Page } from '@playwright/test';
import type { FreshUser } from '../../local-backend/api/test.ts';
import { test } from '../../tests/support/fixtures.ts';
import { countRenders, installReader } from '../../tests/support/reader.ts';

export { expect, test } from '../../tests/support/fixtures.ts';

/** Notes what was found; the report says whether it keeps the bound. */
export function expectAtMost(limit: number, what: string, found: number): void {
  const description = `${what}: ${Number(found.toPrecision(3))} (at most ${limit})`;
  test.info().annotations.push({ type: found <= limit ? 'kept' : 'broken', description });
}

/** Opens a chat in which somebody has read back to the first message, so that all are loaded, and is at the end again. */
export async function openWholeChat(page: Page, { conversations }: FreshUser, character: string): Promise<void> {
  await page.addInitScript(countRenders);
  await page.goto(`/messages/${conversations[character]}`);
  await page.locator('[data-message-id]').first().waitFor();
  await page.evaluate(installReader);
  await page.evaluate(() => window.reader.readAll());
}

/** Reads the browser's counters for a page: nodes, memory, seconds of work. Other programs' work does not count. */
export async function countersOf(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async (): Promise<Record<string, number>> => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  };
}

/** For how many seconds the page works, its own scripts and the browser for it, until it has nothing more to do. */
export async function costMeter(page: Page) {
  const readCounters = await countersOf(page);
  const read = async () => (await readCounters())['TaskDuration'] ?? NaN;
  return async (work: () => Promise<unknown>): Promise<number> => {
    const before = await read();
    await work();
    let now = await read();
    let last: number;
    do {
      await page.waitForTimeout(200);
      last = now;
      now = await read();
    } while (now - last > 0.01);
    return now - before;
  };
}

export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? NaN;
