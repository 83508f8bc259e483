import { renameSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Plugin } from 'vite';

const removeFolder = (path: string) => rmSync(path, { recursive: true, force: true });

/** Builds beside this folder, which a running service may be serving, and puts the result in its place at the end. */
export function replaceFolder(folder: string): Plugin {
  const current = resolve(folder);
  const next = `${current}-${process.pid}`;
  const previous = `${next}-previous`;

  function swap() {
    removeFolder(previous);
    try {
      renameSync(current, previous);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    }
    renameSync(next, current);
  }

  return {
    name: 'replace-folder',
    apply: 'build',
    config() {
      process.once('exit', () => [next, previous].forEach(removeFolder));
      // Without a listener, a signal ends the process before 'exit' is emitted.
      for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, () => process.exit(1));
      return { build: { outDir: next } };
    },
    writeBundle: {
      order: 'post',
      sequential: true,
      async handler() {
        for (let tries = 1; ; tries++) {
          try {
            return swap();
          } catch (error) {
            // Another build has just put its own there, or Windows is reading a file of it.
            if (tries === 50) throw error;
            await setTimeout(100);
          }
        }
      },
    },
  };
}
