import type { Rolldown } from 'vite';

/** The scripts and styles that these modules need, with all that they import. */
export function filesOf(modules: readonly string[], bundle: Rolldown.OutputBundle): string[] {
  const loaded = new Set<string>();
  const load = (fileName: string) => {
    const file = bundle[fileName];
    if (!file || loaded.has(fileName)) return;
    loaded.add(fileName);
    if (file.type === 'chunk') [...file.imports, ...(file.viteMetadata?.importedCss ?? [])].forEach(load);
  };
  for (const module of modules) {
    const file = Object.values(bundle).find(
      (one) => one.type === 'chunk' && one.moduleIds.some((id) => id.endsWith(module)),
    );
    if (!file) throw new Error(`${module} is not in the build: is its name in scripts/firstScreens.ts still right?`);
    load(file.fileName);
  }
  return [...loaded];
}
