import type { Rolldown } from 'vite';
import { firstScreens } from './firstScreens.ts';

type Context = Rolldown.ChunkingContext;

/** Whether a file or folder among `roots` imports this module, directly or through others. An `import()` doesn't count. */
function isLoadedWith(roots: string[], moduleId: string, context: Context): boolean {
  const importers = new Set([moduleId]);
  for (const id of importers) {
    if (roots.some((root) => id.includes(root))) return true;
    for (const importer of context.getModuleInfo(id)?.importers ?? []) importers.add(importer);
  }
  return false;
}

const { start, application, signIn, conversationList, services } = firstScreens;

const ownCode = /\/src\//;
/** Code that any page may use, and that imports nothing from a higher layer. */
const kit = /\/src\/(core|shell)\/|\/node_modules\/(react-router|@tanstack\/react-query)\//;

/** The modules that pass the test and that each of these screens loads. */
const group = (name: string, test: RegExp, ...screens: string[][]) => ({
  debugName: name,
  test,
  name: (id: string, context: Context) => (screens.every((screen) => isLoadedWith(screen, id, context)) ? name : null),
});

/**
 * By default, the bundler makes a chunk for each set of pages that share a module: a hundred tiny ones for the first
 * screen, which compress badly and keep the first requests waiting. A module goes to the first group that matches.
 */
export const sharedChunks = [
  group('start', ownCode, start),
  group('AppRoot', ownCode, application),
  group('controls', ownCode, signIn),
  group('blocks', kit, [...services, ...conversationList]),
  // In the groups below, one shared icon would make a page of the console load the whole chat.
  { debugName: 'icons', name: 'icons', test: /\/lucide-react\//, minShareCount: 2 },
  // What the console imports of the messenger: apart from the rest, which a console page needn't load.
  group('borrowed', ownCode, conversationList, ['/src/admin/']),
  group('windowing', /\/react-virtual\//, conversationList),
  group('services', ownCode, services),
  group('chat', /\/src\/chat\//, conversationList),
  group('messenger', ownCode, conversationList),
];
