import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { turnTo } from '../support/pager.ts';
import { control, fillRequired } from '../support/workspace.ts';

test.use({ locale: 'zh-CN', viewport: { width: 1280, height: 800 } });

/** Walks through the places that list characters without loading the page anew, and ends on "my characters". */
async function expectListed(page: Page, name: string, count: number) {
  const open = (label: string) => page.getByTestId('desktop-sidebar').getByRole('link', { name: label }).click();
  const expectIn = async (list: Locator) => {
    await expect(list).toBeVisible();
    await expect(list.getByText(name, { exact: true })).toHaveCount(count);
  };

  await open('通讯录');
  await expectIn(page.getByTestId('msg-contacts-desktop-list'));

  await open('消息');
  await page.getByTestId('msg-home-quick-action-trigger').click();
  await page.getByTestId('msg-home-quick-action-create-group').click();
  await expectIn(page.getByTestId('msg-create-group-desktop-dialog'));
  await page.getByTestId('msg-create-group-desktop-dialog').getByRole('button', { name: '取消' }).click();

  await open('发现');
  await turnTo(page, 'browse', 'agents');
  const cards = page.getByTestId('browse-page-agents');
  await expect(cards.getByTestId(/^explore-agent-card-/).first()).toBeVisible();
  await expectIn(cards);

  await page.getByTestId('desktop-sidebar-profile-avatar-link').click();
  await expect(page.getByTestId('profile-stat-created-characters')).toContainText(String(count));
  await page.getByTestId('profile-stat-created-characters').click();
  await expect(page.getByTestId('my-characters-loading')).toBeHidden();
  await expectIn(page.getByTestId('my-characters-content'));
}

test('a public character joins every list without a reload, and leaves them when deleted', async ({
  page,
  backend,
}) => {
  test.slow();
  const name = `秋禾${crypto.randomUUID().slice(0, 8)}`;
  await backend.signIn(page);
  await page.goto('/messages');
  await expectListed(page, name, 0);

  await page.getByTestId('my-characters-empty-cta').click();
  await fillRequired(page, name);
  await control(page, 'advanced-toggle').press('Enter');
  await page.getByRole('switch', { name: '公开可聊' }).press('Enter');
  await control(page, 'submit').click();
  await expect(page).toHaveURL(/\/messages\/./);
  await expectListed(page, name, 1);

  await page.getByRole('button', { name: `删除 ${name}` }).click();
  await backend.fault({ route: 'DELETE /characters/:id', status: 400 });
  await page.getByTestId('my-characters-delete-confirm').click();
  await expect(page.getByRole('alertdialog').getByRole('alert')).toBeVisible();
  await page.getByTestId('my-characters-delete-confirm').click();
  await expect(page.getByTestId('my-characters-empty')).toBeVisible();
  await expectListed(page, name, 0);
});
