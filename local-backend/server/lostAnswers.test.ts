// @vitest-environment node
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { routes } from '../api/all.ts';
import { createApp, listen } from '../app.ts';
import { connect } from '../testClient.ts';
import { userRoutes } from './router.ts';

let made = 0;
const making = userRoutes({
  'POST /things': async () => {
    await wait(50);
    return { number: ++made };
  },
  'DELETE /things': () => {},
  'POST /likes': () => {
    made++;
  },
});

test('a request whose answer was lost gets that answer when it comes again', async () => {
  const { port, close } = await listen(createApp([...routes, ...making], {}), 0);
  onTestFinished(close);
  const { newUser, call } = connect(`localhost:${port}`, 'lost');
  const [me, other] = [await newUser(), await newUser()];
  const tea = { name: 'tea' };
  const lose = async (route: string) => {
    await call('POST /test/faults', { route, answer: 'lost' });
    await expect(me.call(route, tea)).rejects.toThrow('fetch failed');
  };

  await lose('POST /things');
  expect(await other.call('POST /things', tea)).toEqual({ number: 2 });
  expect(await me.call('POST /things', { name: 'milk' })).toEqual({ number: 3 });
  expect(await me.call('POST /things', tea)).toEqual({ number: 1 });
  expect(await me.call('POST /things', tea)).toEqual({ number: 4 });

  // The connection ends while the answer is still being made.
  const headers = { Authorization: `Bearer ${me.accessToken}` };
  const cut = fetch(`http://localhost:${port}/api/things`, {
    method: 'POST',
    headers,
    signal: AbortSignal.timeout(20),
  });
  await expect(cut).rejects.toThrow('timeout');
  expect(await me.call('POST /things')).toEqual({ number: 5 });

  await lose('POST /things');
  await me.call('DELETE /things');
  expect(await me.call('POST /things', tea), 'what was taken away is made anew').toEqual({ number: 7 });

  await lose('POST /likes');
  await me.call('POST /likes', tea);
  expect(made).toBe(9);
});
