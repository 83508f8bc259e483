import type { Locator, Page } from '@playwright/test';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { paths } from '#shell/navigation/paths.ts';
import type { FreshUser } from '../../local-backend/api/test.ts';
import { requestsOf } from '../support/api.ts';
import { rowWith } from '../support/console.ts';
import { publish } from '../support/feed.ts';
import { expect, test } from '../support/ownBackend.ts';
import { DATA_ADDRESS, expectUnharmedPage, HOSTILE_TEXT, SCRIPT_ADDRESS } from './harm.ts';
import { Walker } from './walker.ts';

// What somebody really writes through the service, seen where the walk of all pages doesn't get: in sheets and drawers.

test.use({ locale: 'zh-CN' });
test.describe.configure({ timeout: 180_000 });

/** It begins with a word by which it is found on the page. */
const hostile = (word: string) => `${word}${HOSTILE_TEXT}`;

async function uploadPicture(page: Page, { accessToken }: FreshUser): Promise<{ id: string; url: string }> {
  const buffer = Buffer.from('R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==', 'base64');
  const file = { name: 'picture.gif', mimeType: 'image/gif', buffer };
  const headers = { Authorization: `Bearer ${accessToken}` };
  return (await page.request.post('/api/files', { headers, multipart: { file }, failOnStatusCode: true })).json();
}

async function writeEverywhere(page: Page, author: FreshUser, reader: FreshUser) {
  const ask = requestsOf(page, author);
  /** What the service no longer takes, but may hold from earlier. */
  const store = (kind: string, id: string, fields: object) => ask('POST /test/records', { kind, id, fields });
  const profile = { nickname: hostile('NICKNAME'), profilePersona: hostile('ABOUT'), interestTags: [hostile('TAG')] };
  await store('users', author.user.id, profile);
  await ask('POST /friendship-requests', {
    target: { kind: 'user', id: reader.user.id },
    message: hostile('REQUEST').slice(0, 200),
  });

  const picture = await uploadPicture(page, author);
  await store('files', picture.id, { originalName: `${hostile('FILE')}.gif` });
  const post = await publish(page, author, {
    content: hostile('POST'),
    mediaUrls: [picture.url],
    visibility: 'public',
  });
  await ask(`POST /v2/feed/posts/${post.id}/comments`, { content: hostile('COMMENT') });
  const ownPost = await publish(page, reader, { content: 'Good morning', visibility: 'public' });
  await ask(`POST /v2/feed/posts/${ownPost.id}/like`, {});
  await ask(`POST /v2/feed/posts/${ownPost.id}/comments`, { content: hostile('COMMENT') });

  const { character } = await ask('POST /characters', {
    name: 'CHARACTER',
    settingPrompt: hostile('SETTING'),
    isPublic: true,
  });
  await store('characters', character.id, {
    name: hostile('CHARACTER'),
    publicIntro: hostile('INTRO'),
    avatarUrl: SCRIPT_ADDRESS,
    coverUrl: DATA_ADDRESS,
    backgroundImageUrl: SCRIPT_ADDRESS,
  });
  const members = { memberIds: [reader.user.id], characterIds: [character.id] };
  const { conversation: group } = await ask('POST /conversations/group', {
    name: hostile('GROUP').slice(0, 50),
    ...members,
  });
  await store('conversations', group.id, { name: hostile('GROUP') });
  const parts = ['image', 'video', 'file', 'sticker'].map((type) => ({ type, url: SCRIPT_ADDRESS }));
  for (const fields of [{ parts }, { content: DATA_ADDRESS, contentType: 'image' }]) {
    const { message } = await ask(`POST /conversations/${group.id}/messages`, { content: 'Look' });
    await store('messages', message.id, fields);
  }
  await ask(`POST /conversations/${group.id}/messages`, { content: hostile('MESSAGE') });

  await ask('POST /feedback', {
    feedbackType: 'other',
    content: hostile('FEEDBACK'),
    source: hostile('SOURCE'),
    platform: hostile('PLATFORM'),
    pagePath: `${SCRIPT_ADDRESS}//${'W'.repeat(5000)}`,
    attachmentFileIds: [picture.id],
  });
  const ids: Record<'post' | 'character' | 'group', string> = {
    post: post.id,
    character: character.id,
    group: group.id,
  };
  return ids;
}

/** A page, the word that must show there, and what is clicked for it. */
type Stop = [path: string, word: string, opener?: Locator];

async function expectNoHarmAt(page: Page, stops: Stop[]) {
  const walker = new Walker(page);
  for (const [path, word, opener] of stops) {
    await walker.visit(path, async () => {
      if (opener) {
        await expectUnharmedPage(page);
        await opener.first().click({ timeout: 20_000 });
      }
      // A bubble drops the tag that follows the word.
      await expect(
        page
          .getByText(new RegExp(`${word}(<img|link)`))
          .filter({ visible: true })
          .last(),
      ).toBeVisible();
      await walker.settle();
      await expectUnharmedPage(page);
    });
    if (opener) walker.restart();
  }
  expect(walker.problems).toEqual([]);
}

for (const [device, width] of Object.entries({ 'a phone': 360, 'a desktop': 1280 })) {
  test.describe(`on ${device}`, () => {
    test.use({ viewport: { width, height: 780 } });

    test('what a stranger wrote does no harm to who reads it', async ({ page, backend }) => {
      const author = await backend.newUser();
      const reader = await backend.signIn(page, { nickname: hostile('READER') });
      const ids = await writeEverywhere(page, author, reader);
      await backend.say(ids.group, `[more](${DATA_ADDRESS}) ${HOSTILE_TEXT}`, ids.character);
      await expectNoHarmAt(page, [
        [paths.messages, 'GROUP'],
        [paths.groupChat(ids.group), 'MESSAGE'],
        [paths.groupMembers(ids.group), 'CHARACTER'],
        [paths.friendRequests, 'REQUEST', page.getByText('真人好友')],
        [paths.profile, 'READER'],
        [paths.profileQrcode, 'READER'],
        [paths.notifications, 'NICKNAME'],
        [paths.publicProfile('user', author.user.id), 'ABOUT'],
        [paths.publicProfile('character', ids.character), 'CHARACTER'],
        [`${paths.feed}?post=${ids.post}`, 'COMMENT'],
        [paths.moments, 'COMMENT', page.getByTestId('feed-post-comment-btn')],
      ]);
    });

    test('nor to staff', async ({ page, backend }) => {
      const author = await backend.newUser();
      const staff = await backend.signIn(page, { role: 'ADMIN', nickname: hostile('STAFF') });
      const ids = await writeEverywhere(page, author, staff);
      await expectNoHarmAt(page, [
        [adminPaths.user(author.user.id), 'NICKNAME'],
        [adminPaths.conversationMessages(author.user.id, ids.group), 'MESSAGE'],
        [adminPaths.character(ids.character), 'CHARACTER'],
        [adminPaths.characterAgent(ids.character), 'CHARACTER'],
        [adminPaths.users, 'STAFF', rowWith(page, 'STAFF<img').getByText('STAFF<img')],
        [adminPaths.plazaPosts, 'COMMENT', rowWith(page, 'POST<img').getByText('POST<img')],
        [adminPaths.takeover, 'MESSAGE', page.getByTestId(`takeover-conv-${ids.group}`)],
        [adminPaths.files, 'FILE', page.locator('[data-testid^=admin-files-row-]')],
        [adminPaths.feedbackStats, 'SOURCE', rowWith(page, 'FEEDBACK').getByRole('button', { name: '查看详情' })],
      ]);
    });
  });
}

test('a card tells what could not be read, needs a name, and does no harm with hostile texts', async ({
  page,
  backend,
}) => {
  const part = (id: string) => page.getByTestId(`admin-character-import-${id}`);
  async function preview(data: object) {
    await part('raw').fill(JSON.stringify({ spec: 'chara_card_v2', data }));
    await part('preview').click();
  }
  await page.setViewportSize({ width: 390, height: 780 });
  const staff = await backend.signIn(page, { role: 'ADMIN' });
  await page.goto(adminPaths.characterImport);

  const entries = [
    { id: hostile('ID'), position: hostile('PLACE'), keys: [hostile('KEY')], content: hostile('ENTRY') },
  ];
  const card = {
    name: hostile('NAME'),
    description: hostile('DESCRIPTION'),
    first_mes: hostile('GREETING'),
    mes_example: hostile('EXAMPLE'),
    character_version: hostile('VERSION'),
    character_book: { entries },
  };
  for (const spoilt of [{ description: { text: 1 } }, { character_book: { entries: [7] } }]) {
    await preview({ ...card, ...spoilt });
    await expect(part('warning-0')).toContainText('无法读取');
    await expect(part('preview-name')).toContainText('NAME<img');
    await expectUnharmedPage(page);
    await preview({ ...card, name: null });
    await expect(part('error')).toBeVisible();
  }
  await preview(card);
  await expect(part('preview-name')).toBeVisible();
  await expectUnharmedPage(page);
  await part('submit').click();
  await expect(page).not.toHaveURL(adminPaths.characterImport);

  const id = page.url().split('/').at(-1) ?? '';
  const ask = requestsOf(page, staff);
  const { versions } = await ask(`GET /v1/admin/characters/${id}/card-versions`);
  await expectNoHarmAt(page, [
    [adminPaths.characterCard(id), 'DESCRIPTION'],
    [adminPaths.characterCardVersions(id), 'VERSION'],
    [adminPaths.characterCardVersion(id, versions[0].versionId), 'ENTRY'],
    [adminPaths.characterExport(id), 'NAME'],
    [paths.myCharacters, 'NAME'],
    [paths.publicProfile('character', id), 'NAME'],
  ]);
});
