// @vitest-environment node
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { connect } from './testClient.ts';

const data = mkdtempSync(join(tmpdir(), 'vesk-'));
afterAll(() => rmSync(data, { recursive: true }));

/** Starts the service as its users do; gives what it says first and its end. */
async function start(settings: Record<string, string>) {
  const env = { ...process.env, PORT: '0', FOR_TESTS: '', DATA: data, ...settings };
  const child = spawn(process.execPath, ['local-backend/main.ts'], { env });
  const ended = new Promise<number | null>((done) => child.on('close', done));
  const said = await new Promise<string>((done) => {
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text: Buffer) => done(text.toString()));
  });
  const stop = () => {
    child.kill();
    return ended;
  };
  return { said, port: /localhost:(\d+)/.exec(said)?.[1] ?? '', ended, stop };
}

test('what was written is there after a restart; a second start says what is in its way', async () => {
  const first = await start({ DEMO_PASSWORD: 'first-password' });
  const open = async (port: string, password: string) => {
    const { call } = connect(`localhost:${port}`, 'x');
    const { accessToken } = await call('POST /auth/login', { email: 'ning@vesk.test', password });
    return (route: string, body?: object) => call(route, body, String(accessToken));
  };
  await (
    await open(first.port, 'first-password')
  )('PATCH /users/me', { nickname: 'Kept' });

  const sameData = await start({});
  expect([sameData.said, await sameData.ended]).toEqual([expect.stringContaining('Another Vesk is using'), 1]);
  const samePort = await start({ DATA: ':memory:', PORT: first.port });
  expect([samePort.said, await samePort.ended]).toEqual([expect.stringContaining(`Port ${first.port} is in use`), 1]);
  await first.stop();

  const second = await start({ DEMO_PASSWORD: 'second-password' });
  expect(await (await open(second.port, 'second-password'))('GET /users/me')).toMatchObject({ nickname: 'Kept' });
  expect(await connect(`localhost:${second.port}`, 'x').call('POST /test/users', {})).toMatchObject({
    statusCode: 404,
  });
  await second.stop();
}, 60_000);
