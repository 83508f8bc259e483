import { beforeEach, expect, it, vi } from 'vitest';
import { setAccessToken } from '#core/session/tokens.ts';
import { trackEvent } from './trackEvent.ts';

const backend = vi.fn<typeof fetch>(async () => {
  throw new TypeError('Offline');
});
vi.stubGlobal('fetch', backend);
vi.useFakeTimers();

const names = (body: unknown) =>
  (JSON.parse(String(body)) as { events: { event: string }[] }).events.map(({ event }) => event);
const sent = () => backend.mock.calls.map(([, init]) => names(init?.body).length);
const track = (count: number) => Array.from({ length: count }, () => trackEvent('sticker_sent', { pack: 1 }));

beforeEach(() => {
  vi.runAllTimers();
  backend.mockClear();
});

it('gathers events for half a second, or until ten are waiting', () => {
  track(9);
  vi.advanceTimersByTime(499);
  expect(sent()).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(sent()).toEqual([9]);
  track(12);
  expect(sent()).toEqual([9, 10]);
  vi.advanceTimersByTime(500);
  expect(sent()).toEqual([9, 10, 2]);
});

it('names the sender only while somebody is signed in', () => {
  track(10);
  setAccessToken('secret');
  track(10);
  expect(backend.mock.calls.map(([, init]) => new Headers(init?.headers).get('Authorization'))).toEqual([
    null,
    'Bearer secret',
  ]);
});

it('sends what is left when the page goes', async () => {
  const sendBeacon = vi.fn<(route: string, body: Blob) => boolean>(() => true);
  vi.stubGlobal('navigator', { sendBeacon });
  track(3);
  window.dispatchEvent(new Event('beforeunload'));
  expect(names(await sendBeacon.mock.calls[0]?.[1].text())).toHaveLength(3);
  vi.runAllTimers();
  expect(sent()).toEqual([]);
});
