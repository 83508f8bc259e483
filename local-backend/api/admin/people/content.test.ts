// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import { announcements } from '../../../records/announcements.ts';
import { stickerPacks, stickers } from '../../../records/stickers.ts';
import { worldbookEntries } from '../../../records/worldbooks.ts';
import { connect, startService } from '../../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
let staff: Awaited<ReturnType<ReturnType<typeof connect>['newUser']>>;
beforeAll(async () => {
  service = await startService();
  staff = await connect(service.place, 'content').newUser({ role: 'ADMIN' });
});
afterAll(() => service.close());

const lake = { zh: '湖', en: 'Lake' };
const shownLake = async (route: string, list: string, field: string) =>
  (await staff.call<Record<string, Record<string, string>[]>>(route))[list]?.find(({ id }) => id === 'lake')?.[field];

test('saving a pack clears an emptied description and keeps both languages of an untouched name', async () => {
  stickerPacks.put({ id: 'lake', name: lake, description: lake, isOfficial: true, isPublic: true, stickerIds: [] });
  const name = await shownLake('GET /v1/admin/sticker-packs', 'packs', 'name');
  await staff.call('PATCH /v1/admin/sticker-packs/lake', { name, isOfficial: true, isPublic: false });
  expect(stickerPacks.need('lake')).toMatchObject({ name: lake, description: '', isPublic: false });
});

test('tagging a sticker keeps both languages of its description, which goes when it is left out', async () => {
  stickers.put({ id: 'lake', fileUrl: '/lake.png', description: lake });
  const description = await shownLake('GET /v1/admin/stickers', 'stickers', 'description');
  await staff.call('PATCH /v1/admin/stickers/lake', { description, tags: ['水'] });
  expect(stickers.need('lake')).toMatchObject({ description: lake, tags: ['水'] });
  await staff.call('PATCH /v1/admin/stickers/lake', { tags: ['水'] });
  expect(stickers.need('lake').description).toBe('');
});

test.each([
  ['notes, named as an image', 'not an image', { code: 'INVALID_INPUT' }],
  ['a drawing', '<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg"/>', { stickers: [expect.anything()] }],
])('of a file with %s a sticker is made only if it shows something', async (_, content, answer) => {
  const form = new FormData();
  form.append('files', new File([content], 'lake.png', { type: 'image/png' }));
  expect(await staff.call('POST /v1/admin/stickers/upload', form)).toMatchObject(answer);
});

test('a sticker in a chat tells what it shows, should its picture be gone', async () => {
  const fan = await connect(service.place, 'stickers').newUser({ conversations: [{ with: 'bojun' }] });
  const { stickers: sold } = await fan.call<{ stickers: { fileUrl: string; description: string }[] }>(
    'GET /stickers/packs/dawdle/stickers',
  );
  const { fileUrl = '', description } = sold[0] ?? {};
  const chat = `POST /conversations/${fan.conversations['bojun']}/messages`;
  const { message } = await fan.call<{ message: object }>(chat, { content: fileUrl, contentType: 'sticker' });
  expect(message).toMatchObject({ parts: [{ type: 'sticker', sourceUrl: fileUrl, description }] });
});

test('editing an announcement keeps both languages of an untouched title', async () => {
  const rest = { highlights: [], isActive: false, forceShowOnce: false, createdAt: new Date().toISOString() };
  announcements.put({ id: 'lake', title: lake, details: lake, ...rest });
  const title = await shownLake('GET /v1/admin/announcements', 'announcements', 'title');
  await staff.call('PATCH /v1/admin/announcements/lake', { title, summary: '今晚' });
  expect(announcements.need('lake')).toMatchObject({ title: lake, summary: '今晚', details: '' });
});

test.each([
  ['our own list', [{ keys: ['灯塔'], content: '亮', enabled: false }], 'vesk'],
  ['a world-info file', { entries: { 0: { key: ['灯塔'], content: '亮', disable: true } } }, 'sillytavern'],
  ['world info as a list', { entries: [{ key: ['灯塔'], content: '亮', disable: true }] }, 'sillytavern'],
  ['a card’s entries by number', { entries: { 0: { keys: ['灯塔'], content: '亮', enabled: false } } }, 'sillytavern'],
])('%s is imported with its keywords and its switch', async (name, payload, detectedFormat) => {
  const books = '/v1/admin/worldbook-collections';
  const { id } = await staff.call<{ id: string }>(`POST ${books}`, { name, scope: 'global' });
  expect(await staff.call(`POST ${books}/${id}/import`, { payload })).toEqual({ imported: 1, detectedFormat });
  expect(worldbookEntries.of(id)).toMatchObject([{ keys: ['灯塔'], content: '亮', enabled: false }]);
});
