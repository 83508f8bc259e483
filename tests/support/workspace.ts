import { expect, type Page } from '@playwright/test';

export const WORKSPACE = '/create-character-workspace/quick';

/** On a phone the pages beneath stay mounted. */
export const topPage = (page: Page) => page.locator('[data-page=top], [data-page=alone]');

/** Press the form's buttons by key: a click scrolls first, and the shrinking picture then moves them away. */
export const control = (page: Page, name: string) => topPage(page).getByTestId(`create-character-workspace-${name}`);

export const field = (page: Page, label: string) => topPage(page).getByRole('textbox', { name: label });

export async function fillRequired(page: Page, name: string) {
  await control(page, 'name').fill(name);
  await control(page, 'gender-female').press('Enter');
  await control(page, 'setting').fill('在河边老街开面包店，凌晨三点上班。');
}

/** Converting and encoding pictures takes long on a busy machine. */
export const PICTURE_WORK = { timeout: 45_000 };

export async function uploadPicture(page: Page, path: string) {
  await control(page, 'universal-image-input').setInputFiles(path);
  await expect(control(page, 'title')).toHaveText('调整形象布局', PICTURE_WORK);
}

/** Drags the layout mode's picture to the left by a share of its frame. */
export async function dragPicture(page: Page, share: number) {
  const frame = page.getByTestId('image-layout-avatar-aligner');
  await frame.hover();
  const { x, y, width, height } = await frame.evaluate((element) => element.getBoundingClientRect());
  await page.mouse.down();
  await page.mouse.move(x + width * (0.5 - share), y + height / 2, { steps: 20 });
  await page.mouse.up();
}
