import { parseSync, type Plugin, Visitor } from 'vite';

/** The module that starts a dictionary, or a copy made for it. */
const dictionary = /(?:\/texts\/|\?)((?:zh-CN|en)(?:-admin)?)(?:\.ts)?$/;

/**
 * Dictionary rows hold both languages side by side. In a build each language gets a copy of the rows without the other
 * column, and the page asks for the reader's dictionary at once, beside the first script.
 */
export function languageChunks(): Plugin {
  return {
    name: 'language-chunks',
    apply: 'build',
    enforce: 'pre',
    async resolveId(source, importer) {
      const name = importer && dictionary.exec(importer)?.[1];
      const file = name && (await this.resolve(source, importer, { skipSelf: true }));
      return file ? `${file.id}?${name}` : null;
    },
    transform: {
      filter: { id: /\/texts\/.*\?/ },
      handler(code, id) {
        const column = id.includes('?en') ? 1 : 0;
        let result = '';
        let end = 0;
        new Visitor({
          Property({ value }) {
            if (value.type !== 'ArrayExpression') return;
            const other = value.elements[1 - column];
            if (!other) return;
            result += code.slice(end, other.start);
            end = other.end;
          },
        }).visit(parseSync(id.replace(/\?.*/, ''), code).program);
        return { code: result + code.slice(end), map: null };
      },
    },
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle }) {
        const address = (language: string) => {
          const chunks = Object.values(bundle ?? {}).filter((file) => file.type === 'chunk');
          const chunk = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(`/texts/${language}.ts`));
          if (!chunk) throw new Error(`No chunk for the texts in ${language}`);
          return `/${chunk.fileName}`;
        };
        const children = `{
  let l;
  try { l = JSON.parse(localStorage['vesk-locale']).state.locale } catch {}
  const isEnglish = l ? l === 'en' : !navigator.language.startsWith('zh');
  const href = isEnglish ? '${address('en')}' : '${address('zh-CN')}';
  document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));
}`;
        return [{ tag: 'script', children, injectTo: 'head-prepend' }];
      },
    },
  };
}
