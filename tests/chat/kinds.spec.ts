import type { Locator } from '@playwright/test';
import { requestsOf } from '../support/api.ts';
import { send } from '../support/chat.ts';
import { expect, test } from '../support/fixtures.ts';

const picture = 'public/favicon-32x32.png';
const notes = { name: 'my notes.txt', mimeType: 'text/plain', buffer: Buffer.from('Milk') };

test('whatever a friend sends is announced, counts until it is read, and is there after a reload', async ({
  page,
  otherPage: friendPage,
  backend,
}) => {
  test.slow(); // Each kind is opened by itself.
  const friend = await backend.signIn(friendPage);
  const { user } = await backend.signIn(page, { friends: [{ kind: 'user', id: friend.user.id }] });
  const askAsFriend = requestsOf(friendPage, friend);
  const { conversationId: id } = await askAsFriend(`GET /conversations/with-user/${user.id}`);
  await friendPage.goto(`/messages/${id}`);

  const write = (text: string) => () => send(friendPage, text);
  const sendPictures = (files: string[], words: string) => async () => {
    await friendPage.locator('input[multiple]:not([capture])').setInputFiles(files);
    await send(friendPage, words);
  };
  const sendFile = (words: string) => async () => {
    await friendPage.getByTestId('chat-file-input').setInputFiles(notes);
    await send(friendPage, words);
  };
  async function sendSticker() {
    await friendPage.getByTestId('chat-btn-sticker').click();
    await friendPage
      .getByTestId(/^sticker-item-/)
      .first()
      .click();
  }
  const speak = () => askAsFriend(`POST /conversations/${id}/messages`, { contentType: 'voice' });
  const shareCharacter = () => askAsFriend('POST /share/character', { characterId: 'kojo', targetUserId: user.id });

  /** What is sent, what the list says of it, and what is in the chat. */
  const kinds: [() => Promise<unknown>, string | RegExp, (message: Locator) => Locator][] = [
    [write('a_b?x=*2*'), 'a_b?x=*2*', (message) => message.getByText('a_b?x=*2*')],
    [sendPictures([picture], ''), '[图片]', (message) => message.getByAltText('Chat image 1')],
    [sendPictures([picture, picture], 'Look'), 'Look', (message) => message.getByAltText('Chat image 2')],
    [sendFile(''), '[文件]', (message) => message.getByRole('button', { name: notes.name })],
    [sendFile('For you'), '[文件]', (message) => message.getByRole('button', { name: notes.name })],
    [sendSticker, '[表情]', (message) => message.getByAltText(/^Dawdle/)],
    [speak, '[语音]', (message) => message.getByTestId('voice-bubble-toggle')],
    [shareCharacter, /新朋友$/, (message) => message.getByTestId('character-invitation-card')],
  ];

  // High enough for all of them.
  await page.setViewportSize({ width: 390, height: 2000 });
  await page.goto('/messages');
  const row = page.getByTestId(`msg-list-item-${id}`);
  const unread = page.getByTestId(`msg-list-item-${id}-unread-badge`);
  const messages = page.getByTestId('chat-msg-list').locator('[data-message-id]');
  for (const [i, [sendOne, preview, look]] of kinds.entries()) {
    await sendOne();
    await expect(page.getByTestId(`msg-list-item-${id}-preview`)).toHaveText(preview);
    await expect(unread).toHaveText('1');
    await row.click();
    await expect(look(messages.nth(i))).toBeVisible();
    await page.getByTestId('chat-header-btn-back').click();
    await expect(unread).toBeHidden();
  }

  await row.click();
  await page.reload();
  for (const [i, [, , look]] of kinds.entries()) await expect(look(messages.nth(i))).toBeVisible();
  const saved = page.waitForEvent('download');
  await page.getByRole('button', { name: notes.name }).first().click();
  expect((await saved).suggestedFilename()).toBe(notes.name);
});
