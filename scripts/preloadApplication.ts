import type { Plugin } from 'vite';

/**
 * The application's own code is loaded by the start-up script, beside the session. The page names it, so that it comes
 * along with that script and not after it.
 */
export function preloadApplication(): Plugin {
  return {
    name: 'preload-application',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle, chunk: entry }) {
        const root = Object.values(bundle ?? {}).find(
          (file) => file.type === 'chunk' && file.moduleIds.some((id) => id.endsWith('/app/AppRoot.tsx')),
        );
        if (root?.type !== 'chunk') throw new Error('No chunk for the application');
        return [root.fileName, ...root.imports]
          .filter((file) => file !== entry?.fileName && !entry?.imports.includes(file))
          .map((file) => ({
            tag: 'link',
            injectTo: 'head' as const,
            attrs: { rel: 'modulepreload', crossorigin: true, href: `/${file}` },
          }));
      },
    },
  };
}
