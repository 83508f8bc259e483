import type { Page } from '@playwright/test';

/** Counts what React renders: commits, components, and the components in each row of a message list. */
export function countRenders() {
  const counts = { commits: 0, renders: 0, rows: {} as Record<string, number> };
  interface Fiber {
    tag: number;
    type: unknown;
    flags: number;
    child: Fiber | null;
    sibling: Fiber | null;
    alternate: Fiber | null;
    memoizedProps: Record<string, unknown> | null;
  }
  const visit = (now: Fiber, old: Fiber | null, rowAbove?: string) => {
    // A row is a message, a card of a feed or a row of a table; all charts count as one.
    const name = now.type === 'article' ? 'data-testid' : now.type === 'tr' ? 'data-row-id' : 'data-message-id';
    const isChart = String(now.memoizedProps?.['className']).includes('recharts-');
    const row = isChart ? 'chart' : (now.tag === 5 && (now.memoizedProps?.[name] as string)) || rowAbove;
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

/**
 * What a reader does in an open conversation, to be installed in the page: work that the page starts itself counts like
 * a user's.
 */
export function installReader() {
  const box = document.querySelector('[data-testid=chat-msg-list]');
  if (!box) throw new Error('No conversation is open.');
  const rows = () => [...document.querySelectorAll<HTMLElement>('[data-message-id]')];
  const topOf = (row: Element | undefined) => row?.getBoundingClientRect().top ?? Infinity;
  const frames = async (count: number) => {
    for (let i = 0; i < count; i++) await new Promise((done) => requestAnimationFrame(done));
  };
  const receive = (type: string, payload: object) =>
    window.lastSocket.dispatchEvent(new MessageEvent('message', { data: JSON.stringify({ type, payload }) }));

  let mostRows = 0;
  window.reader = {
    frames,
    receive,
    distanceFromTop: () => box.scrollTop,
    /** Has older messages loaded until the oldest stands at the very top. */
    async readAll() {
      do {
        box.scrollTop = 0;
        await frames(1);
        // When older ones have come in, the list stands further down.
      } while (box.scrollTop > 0 || topOf(rows()[0]) > topOf(box));
      box.scrollTop = box.scrollHeight;
      await frames(30);
    },
    /** A reply comes in over two seconds. */
    stream: (conversationId, pieces) =>
      new Promise((done) => {
        const start = performance.now();
        let sent = 0;
        const timer = setInterval(() => {
          const due = Math.min(1, (performance.now() - start) / 2000) * pieces;
          for (; sent < due; sent++)
            receive('MESSAGE_CHUNK', { conversationId, messageId: 'stream', chunk: '今天回来' });
          if (sent < pieces) return;
          clearInterval(timer);
          done();
        }, 4);
      }),
    /** How far the message that is being read moves on the screen while something happens. */
    async movement(work) {
      const read = rows().find((row) => topOf(row) > topOf(box) + 100)?.dataset['messageId'];
      const tops: number[] = [];
      // An observer that is told after all others sees the rows as they are painted.
      const probe = new ResizeObserver(() =>
        tops.push(topOf(rows().find(({ dataset }) => dataset['messageId'] === read))),
      );
      let isOver = false;
      const watch = () => {
        probe.disconnect();
        probe.observe(box);
        if (!isOver) requestAnimationFrame(watch);
      };
      watch();
      await frames(2);
      await work();
      await frames(30);
      isOver = true;
      return Math.max(...tops) - Math.min(...tops);
    },
    watchRows: () => void setInterval(() => (mostRows = Math.max(mostRows, rows().length)), 50),
    mostRows: () => mostRows,
  };
}

/** How many pixels the message being read moves while the conversation changes around it. */
export async function movements(page: Page, conversationId: string): Promise<Record<string, number>> {
  // The older messages arrive when the reader has come to rest near the first one.
  let answer = () => {};
  const isAsked = new Promise<void>((asked) => {
    void page.route(/[?&]before=/, async (route) => {
      await new Promise<void>((ready) => {
        answer = ready;
        asked();
      });
      await route.continue();
    });
  });
  await page.getByTestId('chat-msg-list').hover();
  while ((await page.evaluate(() => window.reader.distanceFromTop())) > 100) await page.mouse.wheel(0, -500);
  await isAsked;
  const arrival = page.waitForResponse(/[?&]before=/);
  const older = page.evaluate(() => window.reader.movement(() => window.reader.frames(60)));
  answer();
  await arrival;

  const svg = encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="600" height="900"/>');
  const message = { id: 'picture', seq: 9000, contentType: 'image', content: `data:image/svg+xml,${svg}` };
  return {
    'Older messages come in above': await older,
    'A picture comes in below': await page.evaluate(
      (payload) => window.reader.movement(() => window.reader.receive('MESSAGE', payload)),
      { conversationId, message },
    ),
    'A reply streams in below': await page.evaluate(
      (id) => window.reader.movement(() => window.reader.stream(id, 200)),
      conversationId,
    ),
  };
}

interface Reader {
  frames: (count: number) => Promise<void>;
  receive: (type: string, payload: object) => void;
  distanceFromTop: () => number;
  readAll: () => Promise<void>;
  stream: (conversationId: string, pieces: number) => Promise<void>;
  movement: (work: () => unknown) => Promise<number>;
  /** From now on the rows in the page are counted. */
  watchRows: () => void;
  mostRows: () => number;
}

declare global {
  interface Window {
    counts: { commits: number; renders: number; rows: Record<string, number> };
    lastSocket: WebSocket;
    reader: Reader;
  }
}
