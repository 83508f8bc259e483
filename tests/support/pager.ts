import { expect, type Page } from '@playwright/test';

/** Turns a pager by its tab and waits for the page to arrive: a click on the way would scroll the pager on past it. */
export async function turnTo(page: Page, pager: 'browse' | 'msg-home', tab: string): Promise<void> {
  await page.getByTestId(`${pager}-tab-${tab}`).click();
  const target = page.getByTestId(`${pager}-page-${tab}`);
  const strip = page.getByTestId(`${pager}-pager`);
  await expect.poll(async () => (await target.boundingBox())?.x).toBeCloseTo((await strip.boundingBox())?.x ?? 0, 0);
}
