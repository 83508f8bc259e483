import { expectAccessible } from '../support/axe.ts';
import { expect, test } from '../support/fixtures.ts';

test('people and groups are found and added', async ({ page, backend }) => {
  await backend.signIn(page);
  await page.goto('/messages?view=contacts&add_friend=slowpei');
  const add = page.getByTestId('msg-friend-search-add-pei');
  await add.click();
  await expect(add, 'it is for him to say').toHaveText('Pending');
  await expect(add).toBeDisabled();

  await page.getByTestId('msg-home-quick-action-trigger').click();
  await page.getByTestId('msg-home-quick-action-add-friend-group').click();
  await page.getByTestId('msg-add-friend-desktop-tab-qrcode').click();
  await expect(page.getByRole('img', { name: '扫一扫加我为好友' })).toBeVisible();
  await page.getByTestId('msg-add-friend-desktop-tab-group').click();
  const number = page.getByTestId('msg-group-search-input');
  await number.fill('1000a');
  await expect(page.getByTestId('msg-group-search-invalid')).toBeVisible();
  await number.fill(' 100088 ');
  await expectAccessible(page);
  await page.getByTestId('msg-group-search-join-one-short').click();
  await expect(page).toHaveURL('/chat/group/one-short');
  await expect(page.getByTestId('msg-list-item-one-short')).toBeVisible();
});

test('on a phone a scanned friend card opens the contacts with that person; the contacts’ own link does not', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await backend.signIn(page);
  await page.goto('/messages?view=contacts&add_friend=slowpei');
  await expect(page.getByTestId('msg-friend-search-add-pei')).toBeInViewport();
  await expect(page.getByTestId('msg-home-tab-contacts')).toHaveAttribute('aria-selected', 'true');
  await page.goto('/messages?view=contacts');
  await expect(page.getByTestId('msg-home-tab-messages')).toHaveAttribute('aria-selected', 'true');
});

test('a search that fails does not pass for "nobody", and a refused request says so', async ({ page, backend }) => {
  await backend.signIn(page);
  await backend.fault({ route: 'GET /users/search', status: 400 });
  await page.route('**/friendship-requests', (route) => route.fulfill({ status: 409, json: { message: '好友已满' } }));
  await page.goto('/messages?view=contacts&add_friend=slowpei');
  const retry = page.getByTestId('msg-friend-search-desktop').getByRole('alert').getByRole('button');
  await expect(retry).toBeVisible();
  await expect(page.getByTestId('msg-friend-search-empty')).toHaveCount(0);
  await retry.click();
  await page.getByTestId('msg-friend-search-add-pei').click();
  await expect(page.getByText('好友已满')).toBeVisible();
});

test('a friend that is deleted leaves the contacts; what was said stays', async ({ page, backend }) => {
  const friends = [{ kind: 'agent', id: 'bojun' }] as const;
  const user = await backend.signIn(page, { conversations: [{ with: 'bojun', messages: 4 }], friends });
  const contact = page.getByTestId(`msg-contacts-desktop-ai-item-${user.conversations['bojun']}`);
  await page.goto('/messages?view=contacts');
  await contact.click();
  await expectAccessible(page);

  const confirm = page.getByTestId('msg-contacts-desktop-character-delete-confirm-bojun');
  await page.getByTestId('msg-contacts-desktop-character-delete-bojun').click();
  await backend.fault({ route: 'DELETE /friendships/:id', status: 409 });
  await confirm.click();
  await expect(confirm, 'refused').toHaveText('删除好友');
  await confirm.click();
  await expect(contact).toHaveCount(0);
  await expect(page.getByTestId('msg-contacts-desktop-placeholder')).toBeVisible();
  await page.goto('/messages');
  await expect(page.getByTestId(`msg-list-item-${user.conversations['bojun']}`)).toBeVisible();
});

test('the search for a friend keeps its text when the window crosses 768 px', async ({ page, backend }) => {
  await backend.signIn(page);
  await page.goto('/messages');
  await page.getByTestId('msg-home-quick-action-trigger').click();
  await page.getByTestId('msg-home-quick-action-add-friend-group').click();
  const search = page.getByRole('dialog').getByTestId('msg-friend-search-input');
  await search.fill('pei');
  await page.setViewportSize({ width: 390, height: 780 });
  await expect(page.getByTestId('msg-add-friend-mobile-page')).toBeVisible();
  await expect(search).toHaveValue('pei');
});
