import { requestsOf } from '../support/api.ts';
import { expectSettled, said, send, storedMessages } from '../support/chat.ts';
import { expect, test } from '../support/fixtures.ts';

const conversations = [{ with: 'bojun' }];

test('a computer that wakes up before its network signs nobody out and loses no word', async ({
  page,
  context,
  backend,
}) => {
  const user = await backend.signIn(page, { conversations });
  const id = user.conversations['bojun'] ?? '';
  await page.goto(`/messages/${id}`);
  await expect(said(page).last()).toBeInViewport();

  // It has slept for so long that the session must be renewed.
  await context.setOffline(true);
  await backend.socket({ drop: true });
  await backend.advanceClock(20 * 60_000);
  await backend.fault({ route: 'POST /auth/refresh', answer: 'cut' });
  await backend.fault({ route: 'POST /auth/refresh', status: 503 });
  await context.setOffline(false);
  await send(page, 'morning');
  const tokenNow = () => page.evaluate(() => sessionStorage.getItem('vesk_access_token') ?? '');
  await expect.poll(tokenNow, { timeout: 20_000 }).not.toBe(user.accessToken);
  await expectSettled(page, { accessToken: await tokenNow() }, id, 3);
});

test('what is refused for the moment comes later, by itself', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations });
  const id = user.conversations['bojun'] ?? '';
  for (const route of ['GET /conversations', 'GET /conversations/:id/messages']) {
    await backend.fault({ route, status: 429 });
    await backend.fault({ route, status: 503 });
  }
  await page.goto(`/messages/${id}`);
  await expect(page.getByTestId(`msg-list-item-${id}`)).toBeVisible({ timeout: 10_000 });
  await expect(said(page).last()).toBeInViewport({ timeout: 10_000 });
  await expect(page.locator('.animate-spin')).toHaveCount(0);
});

test('a reply that comes as a list of its paragraphs reads like any other', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations });
  const id = user.conversations['bojun'] ?? '';
  await page.goto(`/messages/${id}`);
  await backend.replyAsList();
  await send(page, '/paragraphs');
  await expect.poll(() => storedMessages(page, user, id)).toHaveLength(3);
  const [, , reply] = await storedMessages(page, user, id);
  const paragraphs = (JSON.parse(reply?.content ?? '') as { content: string }[]).map(({ content }) => content);
  const lastSaid = async () => (await said(page).allTextContents()).slice(-paragraphs.length - 1);
  await expect.poll(lastSaid).toEqual(['/paragraphs', ...paragraphs]);
});

test('what comes twice, late or in the wrong order stands once and in order', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations });
  const id = user.conversations['bojun'] ?? '';
  await page.setViewportSize({ width: 1000, height: 3000 });
  await backend.socket({ twice: true });
  await page.goto(`/messages/${id}`);
  await expect(said(page).last()).toBeVisible();
  const route = 'GET /conversations/:id/messages';
  await backend.fault({ route, answer: 'repeated' });
  await backend.fault({ route, answer: 'overtaken' });
  for (const text of ['one', 'two']) await send(page, text);
  await backend.socket({ drop: true, twice: true });
  await send(page, 'three');
  await backend.say(id, 'Anything else?');
  await expectSettled(page, user, id, 8);
});

test('the row being read stays in sight when hundreds of messages were missed', async ({ page, backend }) => {
  const user = await backend.signIn(page, { conversations: [{ with: 'bojun', messages: 200 }] });
  const id = user.conversations['bojun'] ?? '';
  await backend.say(id, 'Read this.');
  await backend.repeat(id, 'Later.', 20);
  await page.goto(`/messages/${id}`);
  await expect(said(page).last()).toBeInViewport();
  const list = page.getByTestId('chat-msg-list');
  const row = list.getByText('Read this.');
  await list.hover();
  await expect(async () => {
    await page.mouse.wheel(0, -150);
    await expect(row).toBeInViewport({ timeout: 300 });
  }).toPass({ intervals: [0] });

  await backend.socket({ drop: true, refuseFor: 1500 });
  await backend.repeat(id, 'Missed.', 300);
  await expect(page.getByTestId('chat-scroll-to-latest')).toHaveText('300 条新消息', { timeout: 15_000 });
  await expect(row).toBeInViewport();
});

test('what a page changes by itself is not sent again and again while it fails', async ({ page, backend }) => {
  await page.setViewportSize({ width: 390, height: 780 });
  const user = await backend.signIn(page, { nickname: 'Ning', conversations: [{ with: 'bojun', unread: 1 }] });
  const id = user.conversations['bojun'] ?? '';
  const askAsPei = requestsOf(page, await backend.newUser());
  const { conversation } = await askAsPei('POST /conversations/group', { name: 'Tea', memberIds: [user.user.id] });
  await askAsPei(`POST /conversations/${conversation.id}/messages`, { content: '@Ning' });

  let sent: string[] = [];
  await page.route(/\/api\/(?!auth)/, async (route) => {
    const request = route.request();
    sent.push(`${request.method()} ${new URL(request.url()).pathname}`);
    await (request.method() === 'GET' ? route.continue() : route.fulfill({ status: 500, json: {} }));
  });
  for (const [path, change] of [
    ['/profile/notifications?scope=group', 'POST /api/notifications/read-all'],
    ['/profile/friend-requests', 'POST /api/notifications/read-all'],
    [`/messages/${id}`, `POST /api/conversations/${id}/messages/read`],
    ['/adopt', 'POST /api/character-drafts'],
  ] as const) {
    sent = [];
    await page.goto(path);
    if (path === '/adopt') await page.getByRole('textbox').first().fill('Mo');
    await expect.poll(() => sent, path).toContain(change);
    await page.waitForTimeout(1000);
    const repeated = sent.filter((request) => sent.filter((other) => other === request).length > 4);
    expect(repeated, path).toEqual([]);
  }
});
