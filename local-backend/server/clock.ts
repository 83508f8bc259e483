import { AsyncResource } from 'node:async_hooks';
import { reportError } from './appErrors.ts';

interface Timer {
  due: number;
  run: () => void;
  stop: () => void;
}

/** The time as the service sees it. A test may move it ahead; whatever falls due on the way then happens at once. */
export class Clock {
  #ahead = 0;
  readonly #timers = new Set<Timer>();

  now(): number {
    return Date.now() + this.#ahead;
  }

  /** Runs something later. The returned function calls it off. */
  after(ms: number, run: () => void): () => void {
    const timer: Timer = {
      due: this.now() + ms,
      run: AsyncResource.bind(() => {
        timer.stop();
        try {
          run();
        } catch (error) {
          reportError(error, { source: 'cron', errorCode: 'TIMER_FAILED' });
        }
      }),
      stop: () => {
        clearTimeout(handle);
        this.#timers.delete(timer);
      },
    };
    const handle = setTimeout(timer.run, ms);
    handle.unref();
    this.#timers.add(timer);
    return timer.stop;
  }

  advance(ms: number): void {
    this.#ahead += ms;
    const due = [...this.#timers].filter((timer) => timer.due <= this.now());
    for (const timer of due.toSorted((a, b) => a.due - b.due)) timer.run();
  }
}
