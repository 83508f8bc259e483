import type { Plugin } from 'vite';
import { sharedChunks } from './sharedChunks.ts';

const shared = new Set(sharedChunks.map(({ debugName }) => debugName));

/**
 * Browsers compile a function when it is first called: on a phone, that is a third of the time from a tap to the new
 * page. With a compile hint at the top of a chunk, Chromium compiles all of it in the background while it downloads. Only
 * the first screens' chunks get one: with the others, the compiler would be busy when the user needs it.
 */
export function compileHints(): Plugin {
  return {
    name: 'compile-hints',
    apply: 'build',
    generateBundle: {
      // Others may move their imports to the top.
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle))
          if (file.type === 'chunk' && shared.has(file.name)) file.code = `//# allFunctionsCalledOnLoad\n${file.code}`;
      },
    },
  };
}
