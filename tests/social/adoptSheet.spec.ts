import { expectAccessible } from '../support/axe.ts';
import { expect, test } from '../support/fixtures.ts';
import { buildStandalonePage } from '../support/standalonePage.ts';

test.use({ locale: 'zh-CN', viewport: { width: 360, height: 740 } });

test('the sheet keeps its tab, forgets its template, and adopts after a refusal', async ({ page, backend }, info) => {
  const openPage = await buildStandalonePage('tests/support/adoptSheetPage.tsx', info);
  await backend.signIn(page);
  await openPage(page);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const reopen = async () => {
    await button('关闭').click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await button('Open').click();
  };
  const card = page.getByRole('button', { name: /伯钧/ });
  const adopt = page.getByTestId('adopt-template-btn');

  await button('Open').click();
  await page.getByRole('tab', { name: '创建' }).click();
  await reopen();
  await expect(page.getByTestId('character-create-avatar-trigger')).toBeVisible();
  await page.getByRole('tab', { name: '发现' }).click();
  await expect(card).toBeVisible();
  await expectAccessible(page);
  await card.click();
  await reopen();
  await card.click();

  await page.route('**/instantiate', (route) => route.fulfill({ status: 409, json: { message: '已下架' } }), {
    times: 1,
  });
  await adopt.click();
  await expect(page.getByTestId('adopt-error')).toHaveText('已下架');
  await expectAccessible(page);
  await adopt.click();
  await expect(page).toHaveURL(/\/messages\/./);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a character written in the sheet opens its chat, and leaves an empty form', async ({ page, backend }, info) => {
  const openPage = await buildStandalonePage('tests/support/adoptSheetPage.tsx', info);
  await backend.signIn(page);
  await openPage(page);
  await page.getByRole('button', { name: 'Open' }).click();
  await page.getByRole('tab', { name: '创建' }).click();
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  await field('角色名称').fill('阿灯');
  for (const name of ['人设', '关系设定']) await field(name).fill('在海边守着一座灯塔。'.repeat(25));
  await page.getByRole('button', { name: '其他', exact: true }).click();
  await page.getByTestId('character-create-submit').click();
  await expect(page).toHaveURL(/\/messages\/./);
  await expect(field('角色名称')).toHaveValue('');
});
