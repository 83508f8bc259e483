import { expect, type Page } from '@playwright/test';
import axe from 'axe-core';

/** Finds nothing serious wrong for keyboard, screen reader or weak eyes on the page as it stands, light and dark. */
export async function expectAccessible(page: Page): Promise<void> {
  await page.evaluate(axe.source);
  const before = await page.evaluate(() => document.documentElement.className);
  for (const theme of ['theme-light', 'theme-dark']) {
    const faults = await page.evaluate(async (name) => {
      const { classList } = document.documentElement;
      classList.remove('theme-light', 'theme-dark');
      classList.add(name);
      // Half-faded text has too little contrast.
      for (const animation of document.getAnimations()) {
        if (animation.effect?.getComputedTiming().iterations !== Infinity) animation.finish();
      }
      const { violations } = await window.axe.run(document, { resultTypes: ['violations'] });
      return violations
        .filter(({ impact }) => impact === 'serious' || impact === 'critical')
        .flatMap(({ id, nodes }) => nodes.map(({ target }) => `${name} ${id}: ${target.join(' ')}`));
    }, theme);
    expect(faults).toEqual([]);
  }
  await page.evaluate((name) => (document.documentElement.className = name), before);
}

declare global {
  interface Window {
    axe: typeof axe;
  }
}
