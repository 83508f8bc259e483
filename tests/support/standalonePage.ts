/*
 * Bundles an entry module with Vite into the test's own output folder, then hands back a function
 * that loads the result into a page. The build runs once, and the returned function can open it in
 * several pages.
 */
import type { Page, TestInfo } from '@playwright/test';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { build } from 'vite';

/** Builds a page that shows some components without the application. Returns the function that opens it. */
export async function buildStandalonePage(input: string, testInfo: TestInfo) {
  const folder = testInfo.outputPath('page');
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    plugins: [react(), tailwind()],
    build: {
      outDir: folder,
      rolldownOptions: {
        input,
        output: { codeSplitting: false, entryFileNames: 'page.js', assetFileNames: 'page[extname]' },
      },
    },
  });
  return async (page: Page): Promise<void> => {
    const body = '<!doctype html><html lang="zh-CN"><title>Components</title><body>';
    // The route must exist before the navigation, since this handler answers the request with the
    // empty document.
    await page.route('/standalone', (route) => route.fulfill({ contentType: 'text/html', body }));
    await page.goto('/standalone');
    // Styles go in before the script, so the components first render with them.
    await page.addStyleTag({ path: `${folder}/page.css` });
    await page.addScriptTag({ path: `${folder}/page.js`, type: 'module' });
  };
}
