import { sleep } from './async.ts';

/** What a press sets off has the processor and the network to itself for this long. */
const PRESS_MS = 1000;

let lastPress = -Infinity;
for (const type of ['pointerdown', 'keydown'])
  window.addEventListener(type, ({ timeStamp }) => (lastPress = timeStamp), { capture: true, passive: true });

const untilIdle = () =>
  new Promise((done) =>
    'requestIdleCallback' in window ? requestIdleCallback(done, { timeout: 2000 }) : setTimeout(done),
  );

/** Whatever is done ahead of need waits before each step, until nobody has pressed anything and the page is idle. */
export async function untilQuiet(signal?: AbortSignal): Promise<void> {
  await untilIdle();
  for (let wait; (wait = lastPress + PRESS_MS - performance.now()) > 0;) await sleep(wait, signal);
  signal?.throwIfAborted();
}
