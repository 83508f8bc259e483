import type { Rolldown } from 'vite';

type Context = Rolldown.ChunkingContext;

/** Whether one of these modules imports this one, directly or through others, without `import()`. */
function isLoadedWith(roots: string[], moduleId: string, context: Context): boolean {
  const importers = new Set([moduleId]);
  for (const id of importers) {
    if (roots.some((root) => id.endsWith(root))) return true;
    for (const importer of context.getModuleInfo(id)?.importers ?? []) importers.add(importer);
  }
  return false;
}

const entry = ['/app/main.tsx'];
const root = ['/app/AppRoot.tsx'];
const signIn = ['/LoginPage.tsx'];
const conversationList = ['/OnboardingGate.tsx', '/MainShell.tsx', '/MessagesPage.tsx'];

/** What of core, shell, router and `useQuery` all of these screens load, with all that it imports. */
const group = (name: string, ...screens: string[][]) => ({
  debugName: name,
  test: /\/src\/(core|shell)\/|\/react-router\/|\/useQuery\.js$/,
  name: (id: string, context: Context) => (screens.every((roots) => isLoadedWith(roots, id, context)) ? name : null),
});

/**
 * Left alone, the bundler makes a file for each set of pages that share a block: a hundred tiny ones for the first
 * screen, which compress badly. A module goes to the first group that takes it.
 */
export const sharedChunks = [
  group('start', entry),
  group('root', root),
  group('controls', signIn, conversationList),
  group('blocks', conversationList),
];
