import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test as shared } from './fixtures.ts';

export { expect } from './fixtures.ts';

/** For a test that changes what every user sees, or counts everything: it gets a backend of its own. */
export const test = shared.extend<{ dataFolder: string }>({
  // oxlint-disable-next-line no-empty-pattern -- Playwright reads from this pattern which fixtures are needed
  dataFolder: async ({}, provide) => {
    const folder = mkdtempSync(join(tmpdir(), 'vesk-test-'));
    await provide(folder);
    rmSync(folder, { recursive: true });
  },
  baseURL: async ({ dataFolder }, provide) => {
    const env = { ...process.env, PORT: '0', DATA: dataFolder, FOR_TESTS: '1', PACE: '0.1' };
    const service = spawn(process.execPath, ['local-backend/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
    const ended = once(service, 'exit');
    const address = await new Promise<string>((resolve, reject) => {
      service.once('exit', () => reject(new Error('The backend did not start')));
      service.stdout.on('data', (output: Buffer) => {
        const [found] = /http:\S+/.exec(output.toString()) ?? [];
        if (found) resolve(found);
      });
    });
    await provide(address);
    service.kill();
    await ended;
  },
});
