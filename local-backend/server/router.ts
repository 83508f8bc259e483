import { readerOf, readJson, type Reader } from './input.ts';
import { answerOnce, forgetAnswers, type WhenLost } from './lostAnswers.ts';
import { refuse } from './refusal.ts';
import type { Caller } from './sessions.ts';

type Names<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | Names<Rest>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never;

interface Call<Path extends string = string> {
  params: Readonly<Record<Names<Path>, string>>;
  /** Read before anything is changed, so that a refused request leaves no trace. */
  readBody: Reader;
  /** A parameter without a value counts as absent. */
  readQuery: Reader;
  request: Request;
}

type As<Kind extends Caller['kind']> = Omit<Extract<Caller, { kind: Kind }>, 'kind'>;

/** What a handler gives is the answer's JSON; nothing at all gives a 204. */
type Handler<Path extends string, Who> = (call: Call<Path> & Who) => unknown;

type Access = 'open' | 'guest' | 'user' | 'staff';

export interface Route {
  access: Access;
  method: string;
  segments: string[];
  /** The path without the names of its values. Sorted by it, literal segments come before those that take any value. */
  shape: string;
  handler: Handler<string, never>;
}

const ANY = '\uffff';

/** A table of handlers by method and path, for callers of one kind. */
const table =
  <Who>(access: Access) =>
  <Path extends string>(handlers: { [P in Path]: Handler<P, Who> }): Route[] =>
    Object.entries<Handler<never, Who>>(handlers).map(([path, handler]) => {
      const [method = '', pattern = ''] = path.split(' ');
      const segments = pattern.split('/').slice(1);
      const shape = segments.map((segment) => (segment.startsWith(':') ? ANY : segment)).join('/');
      return { access, method, segments, shape, handler: handler as Handler<string, never> };
    });

/** For everybody; `caller` tells who it is. */
export const openRoutes = table<{ caller: Caller }>('open');
/** What a guest gets, in place of the answer for users where there are both. */
export const guestRoutes = table<As<'guest'>>('guest');
export const userRoutes = table<As<'user'>>('user');
export const staffRoutes = table<As<'user'>>('staff');

const fits = (route: Route, method: string, segments: readonly string[]): boolean =>
  route.method === method &&
  route.segments.length === segments.length &&
  route.shape.split('/').every((segment, i) => (segment === ANY ? segments[i] !== '' : segment === segments[i]));

/** What a guest would need an account for. */
function capabilityOf(method: string, path: string): string {
  if (/\/messages$|chat$/.test(path)) return 'chat.send-message';
  if (/^\/(conversations|templates)/.test(path) || path.endsWith('start-conversation'))
    return 'chat.create-conversation';
  if (path.startsWith('/friend')) return 'friend.add-user';
  if (method === 'POST' && /^\/(moments|v2\/feed)/.test(path)) return 'content.publish.post';
  return 'route.requires_user';
}

function choose(found: readonly Route[], caller: Caller, method: string, path: string): Route {
  const open = found.find((route) => route.access === 'open');
  if (open) return open;
  if (caller.kind === 'nobody') return refuse(401, 'UNAUTHORIZED');
  if (caller.kind === 'guest') {
    return (
      found.find((route) => route.access === 'guest') ??
      refuse(403, 'GUEST_LIMIT', '登录后即可使用', { capabilityCode: capabilityOf(method, path) })
    );
  }
  const route = found.find((each) => each.access !== 'guest');
  if (!route) return refuse(404, 'NOT_FOUND');
  if (route.access === 'staff' && caller.user.role === 'USER') return refuse(403, 'FORBIDDEN');
  return route;
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return refuse(400, 'INVALID_INPUT', 'The path is not encoded properly.');
  }
}

export function createRouter(routes: readonly Route[]) {
  const sorted = routes.toSorted((a, b) => (a.shape < b.shape ? -1 : Number(a.shape > b.shape)));

  /** Runs the handler of a request; `path` is without the "/api" in front. */
  return async (request: Request, path: string, caller: Caller, whenLost?: WhenLost): Promise<unknown> => {
    const segments = path.split('/').slice(1).map(decodeSegment);
    const fitting = sorted.filter((route) => fits(route, request.method, segments));
    if (!fitting[0]) return refuse(404, 'NOT_FOUND', `Nothing answers ${request.method} ${path}.`);
    const best = fitting.filter((route) => route.shape === fitting[0]?.shape);
    const route = choose(best, caller, request.method, path);
    const body = await readJson(request);
    const query = Object.fromEntries([...new URL(request.url).searchParams].filter(([, value]) => value));
    const call = {
      params: Object.fromEntries(route.segments.map((name, i) => [name.slice(1), segments[i]])),
      readBody: readerOf(body),
      readQuery: readerOf(query),
      request,
      caller,
      ...caller,
    };
    const work = async () => route.handler(call as never);
    // An upload is not compared, and the open routes sign people in: their answers are never kept.
    const isForm = request.headers.get('Content-Type')?.startsWith('multipart/');
    if (request.method === 'DELETE' && caller.kind === 'user') forgetAnswers(caller.session.id);
    const mayRepeat = request.method === 'POST' && !isForm && route.access !== 'open' && caller.kind === 'user';
    return mayRepeat && whenLost ? answerOnce(caller.session.id, [path, query, body], whenLost, work) : work();
  };
}
