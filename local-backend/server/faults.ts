import * as v from 'valibot';
import type { Clock } from './clock.ts';
import type { Frame, Wire } from './wire.ts';

/** What is to go wrong with the next requests of a route. */
export const RouteFault = v.object({
  /** Method and path as in the tables of handlers: "POST /conversations/:id/messages". */
  route: v.string(),
  /** How many requests it meets: 1 unless given. */
  times: v.optional(v.number()),
  /** Requests that pass unharmed before. */
  skip: v.optional(v.number()),
  /** Milliseconds before the request is handled. */
  delay: v.optional(v.number()),
  /** The request is refused with this status, and not handled. */
  status: v.optional(v.number()),
  code: v.optional(v.string()),
  /**
   * What becomes of the answer:
   * - "never": the request is not handled, and the client waits;
   * - "cut": the request is not handled, the connection ends;
   * - "lost": the request is handled, the connection ends without an answer;
   * - "half": the connection ends in the middle of the answer;
   * - "repeated": the answer that this route gave last comes once more;
   * - "overtaken": the answer comes after that of the next request to the same route.
   */
  answer: v.optional(v.picklist(['never', 'cut', 'lost', 'half', 'repeated', 'overtaken'])),
});
export type RouteFault = v.InferOutput<typeof RouteFault>;

export const SocketFault = v.object({
  /** Ends the open connections as a lost network does. */
  drop: v.optional(v.boolean()),
  /** Closes them with this code. */
  close: v.optional(v.number()),
  /** Ends them after so many pieces of the next reply. */
  dropAfterChunks: v.optional(v.number()),
  /** Refuses new connections for so many milliseconds. */
  refuseFor: v.optional(v.number()),
  /** Delivers each frame twice. */
  twice: v.optional(v.boolean()),
});
export type SocketFault = v.InferOutput<typeof SocketFault>;

/** The line to one client, as far as a fault may touch it. */
interface Line {
  /** Ends the connection; given an answer, in the middle of it. */
  cut(response?: Response): Promise<void>;
  /** Runs something when the answer has been sent. */
  afterwards(run: () => void): void;
}

const matches = (fault: RouteFault, method: string, path: string): boolean => {
  const wanted = fault.route.split(/[ /]+/);
  const given = [method, ...path.split('/').slice(1)];
  return wanted.length === given.length && wanted.every((part, i) => part.startsWith(':') || part === given[i]);
};

/** The faults that one test has asked for. */
export class Faults {
  /** Replies are written as a JSON list of their paragraphs, as some models answer. */
  replyAsList = false;
  socketRefusedUntil = 0;
  #routes: RouteFault[] = [];
  #chunksLeft = Infinity;
  #twice = false;
  readonly #clock: Clock;
  readonly #answers = new Map<string, Response>();
  readonly #waiting: { fault: RouteFault; go: () => void }[] = [];

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  add(fault: RouteFault): void {
    this.#routes.push({ times: 1, skip: 0, ...fault });
  }

  setSocket(fault: SocketFault): void {
    this.#chunksLeft = fault.dropAfterChunks ?? Infinity;
    this.#twice = fault.twice ?? false;
    this.socketRefusedUntil = Date.now() + (fault.refuseFor ?? 0);
  }

  beforeFrame(wire: Wire, frame: Frame): void {
    if (frame.type === 'MESSAGE_CHUNK' && this.#chunksLeft-- === 0) {
      this.#chunksLeft = Infinity;
      wire.drop();
    }
    if (this.#twice) wire.send(JSON.stringify(frame));
  }

  /** Answers a request through whatever fault waits for it. */
  async pass(method: string, path: string, line: Line, handle: () => Promise<Response>): Promise<Response> {
    const fault = this.#next(method, path);
    if (fault?.delay) await this.#pause(fault.delay);
    if (fault?.status) {
      const { status, code = 'ASKED_FOR' } = fault;
      return Response.json({ message: 'Refused on request.', statusCode: status, code, error: code }, { status });
    }
    if (fault?.answer === 'never') await new Promise(() => {});
    if (fault?.answer === 'cut') {
      await line.cut();
      return new Response();
    }

    const place = `${method} ${path}`;
    const before = this.#answers.get(place);
    const response = fault?.answer === 'repeated' && before ? before.clone() : await handle();
    this.#answers.set(place, response.clone());

    if (fault?.answer === 'lost') await line.cut();
    if (fault?.answer === 'half') await line.cut(response);
    if (fault?.answer === 'overtaken') await new Promise<void>((go) => this.#waiting.push({ fault, go }));
    else line.afterwards(() => this.#letGo(method, path));
    return response;
  }

  #pause(ms: number): Promise<void> {
    return new Promise((done) => void this.#clock.after(ms, done));
  }

  #next(method: string, path: string): RouteFault | undefined {
    const fault = this.#routes.find((each) => matches(each, method, path));
    if (!fault) return undefined;
    if (fault.skip) {
      fault.skip--;
      return undefined;
    }
    if (fault.times) fault.times--;
    if (!fault.times) this.#routes = this.#routes.filter((each) => each !== fault);
    return fault;
  }

  /** Lets the answers go that had to wait for this one. */
  #letGo(method: string, path: string): void {
    const overtaken = this.#waiting.filter(({ fault }) => matches(fault, method, path));
    for (const each of overtaken) {
      this.#waiting.splice(this.#waiting.indexOf(each), 1);
      setTimeout(each.go, 50);
    }
  }
}
