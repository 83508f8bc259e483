// @vitest-environment node
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { AdminCharacterAgent } from '#core/api/admin/characterAgents.ts';
import type { AdminCharacterTemplate } from '#core/api/admin/templates.ts';
import { assemblePrompt } from '../../../characters/prompt.ts';
import { cardVersions } from '../../../records/cardVersions.ts';
import { characters } from '../../../records/characters.ts';
import { conversations } from '../../../records/conversations.ts';
import { messages } from '../../../records/messages.ts';
import { say } from '../../../server/context.ts';
import { connect, startService } from '../../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
let client: ReturnType<typeof connect>;
let staff: Awaited<ReturnType<typeof client.newUser>>;
beforeAll(async () => {
  service = await startService();
  client = connect(service.place, 'characters');
  staff = await client.newUser({ role: 'ADMIN' });
});
afterAll(() => service.close());

type Made = { character: { id: string } };
type TemplateAnswer = { template: AdminCharacterTemplate };

const offered = async (q: string) => (await staff.call<{ templates: object[] }>(`GET /templates?q=${q}`)).templates;

test('saving a whole form keeps both languages of the texts that were not edited', async () => {
  const before = characters.need('irma');
  const agent = await staff.call<AdminCharacterAgent>('GET /v1/admin/character-agents/irma');
  const form = { ...agent, gender: '不详', mode: 'hermes', characterGrain: 40, momentsEnabled: false };
  expect(await staff.call('PATCH /v1/admin/character-agents/irma', form)).toMatchObject({
    ...form,
    updatedAt: expect.not.stringContaining(agent.updatedAt),
  });
  const { template } = await staff.call<TemplateAnswer>('GET /admin/templates/template-irma');
  await staff.call('PATCH /admin/templates/template-irma', { ...template, slug: 'irma' });

  const { name, tags, settingPrompt, firstMessageContent, avatarVariants } = before;
  const kept = { name, tags, settingPrompt, firstMessageContent, avatarVariants };
  expect(characters.need('irma')).toMatchObject({ ...kept, gender: 'other' });
});

test('a template’s update clears the optional prompts and the voice that it leaves out, and nothing else', async () => {
  const fields = { name: 'A', settingPrompt: 'B', tagline: 'C', relationshipPrompt: 'D', voiceId: 'E' };
  const { template } = await staff.call<TemplateAnswer>('POST /admin/templates', fields);
  expect(await staff.call(`POST /admin/templates/${template.id}/publish`, {})).toMatchObject({ template: fields });
  expect(await staff.call(`PATCH /admin/templates/${template.id}`, { name: 'A' })).toMatchObject({
    template: { ...fields, relationshipPrompt: '', voiceId: '', status: 'published' },
  });
});

test.each(['/v1/admin/character-agents?pageSize=100', '/admin/templates?pageSize=100'])(
  'the list %s leaves the prompts to the page of each character',
  async (path) => {
    const { settingPrompt, firstMessageContent, name } = characters.need('bojun');
    const list = JSON.stringify(await staff.call(`GET ${path}`));
    expect(list).toContain(say(name));
    for (const text of [settingPrompt, firstMessageContent]) expect(list).not.toContain(say(text));
  },
);

test('a template that staff took down stays down, and one made private is not published over its creator', async () => {
  const creator = await client.newUser();
  const name = randomUUID();
  const { character } = await creator.call<Made>('POST /characters', { name, isPublic: true });
  const { data } = await staff.call<{ data: { id: string }[] }>(`GET /admin/templates?search=${name}`);
  const path = `/admin/templates/${data[0]?.id}`;
  await staff.call(`POST ${path}/unpublish`, {});

  await creator.call(`PATCH /characters/${character.id}`, { isPublic: false });
  expect(await staff.call(`POST ${path}/publish`, {})).toMatchObject({ statusCode: 409 });
  await creator.call(`PATCH /characters/${character.id}`, { isPublic: true });
  expect(await offered(name)).toEqual([]);
  await staff.call(`POST ${path}/publish`, {});
  expect(await offered(name)).toHaveLength(1);
});

test('a suspended character does not answer, and an archived one is gone until it is restored', async () => {
  const owner = await client.newUser();
  const name = randomUUID();
  const { id } = (await owner.call<Made>('POST /characters', { name, isPublic: true })).character;
  const { conversationId } = await owner.call<{ conversationId: string }>(`POST /agents/${id}/start-conversation`, {});
  const socket = client.openSocket(owner.accessToken);
  await socket.until('AUTH_OK');

  await staff.call(`PATCH /v1/admin/character-agents/${id}`, { status: 'suspended' });
  await owner.call(`POST /conversations/${conversationId}/messages`, { content: 'Hello?' });
  await socket.until('chat_error');
  expect(await offered(name)).toEqual([]);

  const group = { characterIds: [id, 'bojun'] };
  const { conversation } = await owner.call<{ conversation: { id: string } }>('POST /conversations/group', group);
  await staff.call(`DELETE /v1/admin/character-agents/${id}`);
  expect(await owner.call(`GET /characters/${id}`)).toMatchObject({ statusCode: 404 });
  expect(await owner.call(`POST /conversations/${conversationId}/messages`, { content: 'Hello?' })).toMatchObject({
    statusCode: 404,
  });
  expect(JSON.stringify(await owner.call(`GET /conversations/${conversation.id}/members`))).not.toContain(id);
  for (const list of ['/characters', '/friends', '/relationships']) {
    expect(JSON.stringify(await owner.call(`GET ${list}`))).not.toContain(id);
  }
  await staff.call(`PATCH /v1/admin/character-agents/${id}`, { status: 'active' });
  expect(await owner.call('GET /characters')).toMatchObject({ characters: [{ id }] });
});

const flatCard = {
  name: '小夏',
  description: '灯塔看守人\n住在海边',
  personality: '安静',
  scenario: '雨夜',
  first_mes: '你来了。',
  mes_example: '<START>\n{{char}}: 早\n<START>\n{{char}}: 晚安',
};
const lore = { keys: ['灯塔'], content: '建于 1920 年', constant: true, secondary_keys: ['海'], comment: '旧事' };
const entries = [
  { ...lore, insertion_order: 7, priority: 1 },
  { ...lore, insertion_order: 3, priority: 9 },
];
const cardData = { ...flatCard, system_prompt: '少说话', creator_notes: '备注', character_book: { entries } };

const importCard = (raw: object, more = {}) =>
  staff.call<Made>('POST /characters/import', { mode: 'import', payload: { raw }, ...more });
const exportCard = ({ character }: Made, format: string, includeWorldbook = true) =>
  staff.call<{ data: object }>(`POST /characters/${character.id}/export`, { format, includeWorldbook });

test.each([
  ['first', flatCard, flatCard],
  ['second', { spec: 'chara_card_v2', data: cardData }, cardData],
  ['third', { spec: 'chara_card_v3', name: 'outdated', data: cardData }, cardData],
])(
  'a card in the %s format keeps its texts through an import and an export, also in our own format',
  async (_, card, texts) => {
    const first = await importCard(card);
    const second = await importCard(await exportCard(first, 'vesk'));
    expect((await exportCard(second, 'sillytavern')).data).toMatchObject(texts);
    expect((await exportCard(second, 'sillytavern', false)).data).not.toHaveProperty('character_book');
  },
);

test('an imported card with odd values loses only the fields that can’t be read', async () => {
  const book = { entries: { 0: { keys: '灯塔, 海', content: 1920, insertion_order: '100', enabled: 1 }, 1: 'lost' } };
  const raw = { ...flatCard, scenario: ['雨夜'], character_version: 2, character_book: book };
  const card = await importCard(raw);
  expect(card).toMatchObject({
    compatibility: { warnings: ['字段 scenario 无法读取', '1 条世界书条目无法读取'] },
  });
  expect((await exportCard(card, 'sillytavern')).data).toMatchObject({
    first_mes: flatCard.first_mes,
    scenario: '',
    character_version: '2',
    character_book: { entries: [{ keys: ['灯塔', '海'], content: '1920', insertion_order: 100 }] },
  });
});

test('an imported character greets and is prompted with both names', async () => {
  await staff.call('PATCH /users/me', { nickname: '阿宁' });
  const card = { ...flatCard, first_mes: '{{user}}，我是{{Char}}。', description: '{{char}}等着{{user}}' };
  const { id } = (await importCard(card)).character;
  const { conversationId } = await staff.call<{ conversationId: string }>(`POST /agents/${id}/start-conversation`, {});
  const greeting = messages.of(conversationId)[0];
  expect(greeting?.content).toBe('阿宁，我是小夏。');
  const prompt = assemblePrompt(conversations.need(conversationId), characters.need(id), messages.of(conversationId));
  expect(prompt.systemPrompt).toContain('小夏等着阿宁');
});

test.each([
  ['no card', { name: 'vesk', description: 'A package' }, {}, '无法识别'],
  ['no name', { ...flatCard, name: ' ' }, {}, '缺少角色名称'],
  ['another format', flatCard, { sourceFormat: 'vesk' }, '不是所选的'],
  ['an unknown world', flatCard, { options: { targetWorldId: 'nowhere' } }, '目标世界不存在'],
])('%s is refused with its reason, and nothing is stored', async (_, raw, more, reason) => {
  const counts = () => [characters.all().length, cardVersions.all().length];
  const before = counts();
  expect(await importCard(raw, more)).toMatchObject({ statusCode: 400, message: expect.stringContaining(reason) });
  expect(counts()).toEqual(before);
});
