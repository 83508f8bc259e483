import type { Browser, Page } from '@playwright/test';

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds for which the thread had the processor. */
  tdur?: number;
  args: { name?: string };
}

/** For how many milliseconds each task keeps a page busy. Other programs' work does not count. */
export async function taskDurations(browser: Browser, page: Page, work: () => Promise<unknown>): Promise<number[]> {
  await browser.startTracing(page, { categories: ['toplevel'] });
  await work();
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const pages = new Set(traceEvents.filter(({ args }) => args.name === 'CrRendererMain').map(threadOf));
  return traceEvents
    .filter((event) => event.name === 'ThreadControllerImpl::RunTask' && pages.has(threadOf(event)))
    .map(({ tdur = 0 }) => tdur / 1000);
}

/** How many tasks keep a page busy for more than 50 ms. */
export const countLongTasks = async (browser: Browser, page: Page, work: () => Promise<unknown>): Promise<number> =>
  (await taskDurations(browser, page, work)).filter((duration) => duration > 50).length;

/** The long tasks of one fast scroll down. Without `x`, in the middle of a phone. */
export async function longTasksOfScrolling(browser: Browser, page: Page, distance: number, x = 195): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  const scroll = () => devtools.send('Input.synthesizeScrollGesture', { x, y: 400, yDistance: -distance, speed: 8000 });
  return countLongTasks(browser, page, scroll);
}
