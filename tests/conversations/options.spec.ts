import type { Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import type { ServerConversation } from '#core/messages/types.ts';
import { requestsOf } from '../support/api.ts';
import { expectAccessible } from '../support/axe.ts';
import { said, send, storedMessages } from '../support/chat.ts';
import { expect, test } from '../support/fixtures.ts';
import { holdRequests } from '../support/holdRequests.ts';

async function choose(page: Page, option: string) {
  await page.getByTestId('chat-header-menu-btn').click();
  await page.getByTestId(option).click();
}

async function download(page: Page, testId: string) {
  const started = page.waitForEvent('download');
  await page.getByTestId(testId).click();
  const file = await started;
  return { name: file.suggestedFilename(), bytes: await readFile(await file.path()) };
}

test('an old message is found, and one can read on from it to the newest', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'kojo', messages: 180 }] });
  const id = user.conversations['kojo'] ?? '';
  await page.goto(`/messages/${id}`);
  await choose(page, 'chat-options-search-chat-history');
  await page.getByTestId('chat-search-input').fill('THE STAIRS');
  const hit = page.getByTestId(/^chat-search-result-/);
  await expect(hit.locator('mark')).toHaveText('the stairs');
  await expectAccessible(page);

  await backend.fault({ route: 'GET /conversations/:id/messages/context', status: 404 });
  await hit.click();
  await expect(page.getByTestId('chat-action-toast')).toHaveText('无法定位到这条消息，请稍后再试');
  await hit.click();
  await expect(said(page).filter({ hasText: 'the stairs' })).toBeInViewport();

  const rows = page.getByTestId('chat-msg-list').locator('[data-message-id]');
  const read = new Set<string | undefined>();
  const messages = await storedMessages(page, user, id);
  await page.getByTestId('chat-msg-list').hover();
  await expect(async () => {
    const ids = await rows.evaluateAll((all) => all.map((row) => (row as HTMLElement).dataset['messageId']));
    for (const shown of ids) read.add(shown?.split('__')[0]);
    await page.mouse.wheel(0, 400);
    expect([...read]).toEqual(messages.map((message) => message.id));
  }).toPass({ intervals: [30] });
});

test('a message is found that paging does not reach', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'kojo', messages: 180 }] });
  await page.route(/\/messages\?.*before=/, (route) => route.fulfill({ json: { messages: [], hasMore: false } }));
  await page.goto(`/messages/${user.conversations['kojo']}`);
  await choose(page, 'chat-options-search-chat-history');
  await page.getByTestId('chat-search-input').fill('the stairs');
  await page.getByTestId(/^chat-search-result-/).click();
  await expect(said(page).filter({ hasText: 'the stairs' })).toBeInViewport();
});

test('an old message is found on a device that renders slowly, too', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'kojo', messages: 40 }] });
  const id = user.conversations['kojo'] ?? '';
  await backend.say(id, 'The red thread');
  await backend.repeat(id, 'Snip.', 150);
  await page.goto(`/messages/${id}`);
  await choose(page, 'chat-options-search-chat-history');
  await page.getByTestId('chat-search-input').fill('red thread');
  const hit = page.getByTestId(/^chat-search-result-/);
  await expect(hit).toBeVisible();
  await page.evaluate(() => {
    // React asks itself in this way to go on.
    // oxlint-disable-next-line typescript/unbound-method -- it is called on its port
    const { postMessage } = MessagePort.prototype;
    MessagePort.prototype.postMessage = function (message: unknown) {
      setTimeout(() => postMessage.call(this, message), 200);
    };
  });
  await hit.click();
  await expect(said(page).filter({ hasText: 'The red thread' })).toBeInViewport();
});

test('a story begins, goes on and becomes the main conversation; the former one is put away', async ({
  page,
  backend,
}) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'kojo', messages: 6 }] });
  const id = user.conversations['kojo'] ?? '';
  await page.goto(`/messages/${id}`);
  await choose(page, 'mode-btn-story_roleplay');
  await page.getByTestId('session-plot-input').fill('Rain, a tailor’s shop');
  await expectAccessible(page);
  await page.getByTestId('session-create-submit').click();
  await expect(said(page), 'the opening line, in one piece').toHaveCount(1);
  const story = new URL(page.url()).pathname;
  await send(page, 'Good evening');
  await expect(said(page)).toHaveCount(3);
  const ask = requestsOf(page, user);
  const listed = async () => (await ask(`GET /conversations/${id}/sessions`)).sessions;
  await expect
    .poll(listed, 'the whole reply is read before one leaves')
    .toContainEqual(expect.objectContaining({ id: story.split('/').at(-1), messageCount: 3, unreadCount: 0 }));

  await page.getByTestId(`msg-list-item-${id}`).click();
  await expect(said(page), 'the former chat is longer').not.toHaveCount(3);
  await choose(page, 'mode-history-row');
  await expect(page.getByTestId(/^session-item-/)).toHaveCount(2);
  await expect(page.getByText('Rain, a tailor’s shop')).toBeVisible();
  await expectAccessible(page);
  const { bytes } = await download(page, `session-export-${story.split('/').at(-1)}`);
  expect(bytes.toString()).toContain('Good evening');
  const unread = page.getByTestId(/^session-unread-/);
  await expect(unread).toHaveCount(0);
  await backend.say(story.split('/').at(-1) ?? '', 'Are you still there?');
  await expect(unread, 'a word from the story shows at once').toBeVisible();
  await page.getByTestId(/^session-resume-/).click();
  await expect(page).toHaveURL(story);
  await expect(said(page).filter({ hasText: 'Good evening' })).toBeVisible();

  await choose(page, 'mode-history-row');
  await page.getByTestId(/^session-promote-/).click();
  await page.getByTestId('session-promote-confirm').click();
  await expect(page).toHaveURL(story);
  await expect(page.getByTestId(`msg-list-item-${id}`), 'the former one is a session now').toHaveCount(0);

  await choose(page, 'mode-history-row');
  await page.getByTestId(`session-archive-${id}`).click();
  await page.getByTestId('session-archive-confirm').click();
  await expect(page.getByTestId(`session-item-${id}`)).toHaveCount(0);
  await page.getByTestId('session-tab-archived').click();
  await expect(page.getByTestId(`session-item-${id}`)).toBeVisible();
});

test('a chat is reported, shared as a picture, and begins anew', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'kojo', messages: 6 }] });
  await page.goto(`/messages/${user.conversations['kojo']}`);
  await choose(page, 'chat-options-report-btn');
  await page.getByTestId('chat-report-submit').click();
  await expect(page.getByTestId('chat-report-error')).toBeVisible();
  await page.getByTestId('chat-report-description').fill('He measures everything.');
  await expectAccessible(page);
  await page.getByTestId('chat-report-submit').click();
  await expect(page.getByTestId('chat-report-submit')).toHaveCount(0);
  await expect(page.getByRole('status').getByText('提交成功')).toBeVisible();

  await page.getByTestId('chat-header-share-btn').click();
  await expectAccessible(page);
  const { name, bytes } = await download(page, 'chat-character-share-download-qr');
  expect(name).toBe('vesk-character-kojo.png');
  expect(bytes.readUInt32BE(16), 'width of the picture').toBe(296);
  await page.getByTestId('chat-character-share-close').click();

  await choose(page, 'chat-options-reset-session');
  const release = await holdRequests(page, '**/reset-session');
  await page.getByTestId('chat-reset-session-confirm-btn').click();
  await expect(page.getByTestId('chat-reset-session-confirm-btn')).toHaveText('重置中...');
  release();
  await expect(said(page), 'only the opening line').toHaveCount(2);
});

test('what was said in WeChat is read, kept as a text and deleted', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'kojo', messages: 6 }] });
  const ask = requestsOf(page, user);
  await ask('POST /characters/kojo/wechat-binding', {});
  await backend.advanceClock(10_000);
  const { conversations }: { conversations: ServerConversation[] } = await ask('GET /conversations');
  await backend.say(conversations[0]?.wechatThread?.conversationId ?? '', 'The coat is ready');

  await page.goto(`/messages/${user.conversations['kojo']}`);
  await page.getByTestId('chat-header-open-wechat-transcript').click();
  await expect(said(page)).toHaveText([/has arrived/, 'The coat is ready']);
  await expect(async () => {
    await backend.sendFrame(user.user.id, { type: 'chat_error', payload: { error: 'The model is away' } });
    await expect(page.getByTestId('chat-error-toast')).toHaveText('The model is away', { timeout: 2000 });
  }, 'an error shows as in the chat, once the socket is open').toPass();
  await page.getByTestId('wechat-record-menu-btn').click();
  await expectAccessible(page);
  const { name, bytes } = await download(page, 'wechat-record-action-download');
  expect(name).toBe('Kojo Amankwah-微信记录.txt');
  expect(bytes.toString()).toMatch(/Kojo Amankwah：The coat is ready$/);

  await page.getByTestId('wechat-record-menu-btn').click();
  await page.getByTestId('wechat-record-action-delete').click();
  await page.getByTestId('wechat-record-delete-confirm-btn').click();
  await expect(page.getByTestId('chat-action-toast')).toHaveText('已删除微信记录');
  await page.reload();
  await expect(page.getByTestId('wechat-record-readonly')).toBeVisible();
  await expect(said(page)).toHaveCount(0);
});
