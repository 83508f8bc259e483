import type { Page } from '@playwright/test';

/** Picks an option of the select with this name. */
export async function chooseOption(page: Page, select: string, option: string) {
  await page.getByRole('combobox', { name: select }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

export const rowWith = (page: Page, text: string) => page.locator('[data-row-id]').filter({ hasText: text });
