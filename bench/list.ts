// What a long conversation costs its reader: counts and distances, which are the same on any machine.
import type { Page } from '@playwright/test';
import { type OpenPage, withApplication } from './support/application.ts';
import { installReader, movements } from '../tests/support/reader.ts';

type Chat = OpenPage & { conversationId: string };

const report = (what: string, found: number, limit: number) =>
  console.log(`${found > limit ? '✗' : '✓'} ${what}: ${found} (at most ${limit})`);

await withApplication(async (open) => {
  const openChat = async (messages: number): Promise<Chat> => {
    const wishes = { conversations: [{ with: 'kojo', messages }] };
    const opened = await open(wishes, (user) => `/messages/${user.conversations['kojo']}`);
    await opened.page.waitForSelector('[data-message-id]');
    await opened.page.evaluate(installReader);
    return { ...opened, conversationId: opened.user.conversations['kojo'] ?? '' };
  };
  /** All messages are loaded, and the reader is at the end. */
  const openWholeChat = async (messages: number) => {
    const chat = await openChat(messages);
    await chat.page.evaluate(() => window.reader.readAll());
    return chat;
  };
  await measureStillness(await openChat(500));
  await measureStream(await openWholeChat(500));
  await measureScrolling(await openWholeChat(500), 1, 0);
  await measureScrolling(await openWholeChat(500), 4, 2);
  await measureTyping(await openWholeChat(50), await openWholeChat(5000));
});

async function measureStream({ page, conversationId }: Chat) {
  const { commits, rows } = await page.evaluate(async (id) => {
    const { reader, counts } = window;
    reader.receive('MESSAGE_CHUNK', { conversationId: id, messageId: 'stream', chunk: '好' });
    await reader.frames(60);
    Object.assign(counts, { commits: 0, rows: {} });
    await reader.stream(id, 1000);
    return counts;
  }, conversationId);
  const others = Object.keys(rows).filter((id) => id !== 'stream');
  report('1,000 pieces of a reply in 2 s, commits', commits, 125);
  report('1,000 pieces of a reply in 2 s, other rows drawn', others.length, 0);
}

async function measureStillness({ page, conversationId }: Chat) {
  for (const [what, pixels] of Object.entries(await movements(page, conversationId)))
    report(`${what}, pixels that the message being read moves`, pixels, 1);
}

async function measureScrolling({ page, devtools }: Chat, slowness: number, limit: number) {
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  await page.evaluate(() => window.reader.watchRows());
  const distance = await page.evaluate(() => window.reader.distanceFromTop());
  const longTasks = await countLongTasks(page, () =>
    devtools.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 400,
      yDistance: distance,
      speed: 3000,
      gestureSourceType: 'mouse',
    }),
  );
  const machine = slowness > 1 ? `, processor slowed ${slowness} times` : '';
  report(`Scrolling through 500 messages${machine}, long tasks`, longTasks, limit);
  const mostRows = await page.evaluate(() => window.reader.mostRows());
  report(`Scrolling through 500 messages${machine}, rows in the page`, mostRows, 120);
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Processor time in microseconds: what other programs take in between does not count. */
  tdur?: number;
  args: { name?: string };
}

/** How many tasks keep a page busy for more than 50 ms. */
async function countLongTasks(page: Page, work: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser();
  await browser?.startTracing(page, { categories: ['toplevel'] });
  await work();
  const trace = (await browser?.stopTracing())?.toString() ?? '{}';
  const { traceEvents } = JSON.parse(trace) as { traceEvents: TraceEvent[] };
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const pages = new Set(traceEvents.filter(({ args }) => args.name === 'CrRendererMain').map(threadOf));
  const isLong = ({ name, tdur = 0 }: TraceEvent) => name === 'ThreadControllerImpl::RunTask' && tdur > 50_000;
  return traceEvents.filter((event) => isLong(event) && pages.has(threadOf(event))).length;
}

/** The median cost of a key with few and with many messages loaded, measured in turn. */
async function measureTyping(few: Chat, many: Chat) {
  const costs = new Map<Chat, number[]>([
    [few, []],
    [many, []],
  ]);
  for (const { page, devtools } of [few, many]) {
    await devtools.send('Performance.enable');
    await page.getByRole('textbox').focus();
    await page.evaluate(() => Object.assign(window.counts, { rows: {} }));
  }
  for (let round = 0; round < 45; round++) {
    for (const [chat, taken] of costs) {
      const before = await scriptTime(chat);
      // The text stays short: a second line would move the list.
      await chat.page.keyboard.press(round % 2 ? 'Backspace' : 'a');
      await chat.page.evaluate(() => window.reader.frames(2));
      if (round >= 5) taken.push((await scriptTime(chat)) - before);
    }
  }
  const median = (chat: Chat) => costs.get(chat)?.toSorted((a, b) => a - b)[20] ?? NaN;
  const rows = await many.page.evaluate(() => Object.keys(window.counts.rows).length);
  report(
    'A key typed with 5,000 messages loaded, times the cost with 50',
    +(median(many) / median(few)).toFixed(2),
    1.2,
  );
  report('A key typed, rows drawn', rows, 0);
}

async function scriptTime({ devtools }: Chat): Promise<number> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? NaN;
}
