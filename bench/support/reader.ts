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

  window.reader = {
    frames,
    receive,
    distanceFromTop: () => box.scrollTop,
    /** Has older messages loaded until the oldest stands at the very top. */
    async readAll() {
      do {
        box.scrollTop = 0;
        await frames(1);
      } while (topOf(rows()[0]) > topOf(box));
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
    /** Watches until it is asked: how many tasks took over 50 ms, and how many rows were there at once. */
    watchScrolling() {
      let longTasks = 0;
      let mostRows = 0;
      new PerformanceObserver((found) => (longTasks += found.getEntries().length)).observe({ type: 'longtask' });
      const timer = setInterval(() => (mostRows = Math.max(mostRows, rows().length)), 50);
      return () => {
        clearInterval(timer);
        return { longTasks, mostRows };
      };
    },
  };
}

interface Reader {
  frames: (count: number) => Promise<void>;
  receive: (type: string, payload: object) => void;
  distanceFromTop: () => number;
  readAll: () => Promise<void>;
  stream: (conversationId: string, pieces: number) => Promise<void>;
  movement: (work: () => unknown) => Promise<number>;
  watchScrolling: () => () => { longTasks: number; mostRows: number };
}

declare global {
  interface Window {
    reader: Reader;
    scrolled: ReturnType<Reader['watchScrolling']>;
  }
}
