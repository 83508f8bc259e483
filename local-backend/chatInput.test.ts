// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ServerMessage } from '#core/messages/types.ts';
import { connect, startService } from './testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const newUser = () => connect(service.place, 'chat-input').newUser({ conversations: [{ with: 'bojun' }] });

test('input that would break the lists of others, or look like a card of the service, is refused', async () => {
  const { call, conversations } = await newUser();
  const chat = `/conversations/${conversations['bojun']}`;
  const { conversation } = await call<{ conversation: { id: string } }>('POST /conversations/group', {});
  const before = await call('GET /conversations');
  const letter = new FormData();
  letter.set('file', new File(['Dear Mo'], 'letter.txt', { type: 'text/plain' }));
  const bad: [string, object][] = [
    ['POST /stickers/upload', letter],
    ['POST /stickers/favorites/collect-image', { imageUrl: 'https://elsewhere.test/a.png' }],
    [`POST ${chat}/messages`, { content: '{}', contentType: 'character_invitation' }],
    [`POST ${chat}/messages`, { parts: [null] }],
    [`POST ${chat}/messages`, { parts: [{ type: 'image', url: 7 }] }],
    [`PATCH ${chat}/mute`, { muted: 'yes' }],
    [`PATCH /conversations/${conversation.id}/group`, { name: { zh: 1 } }],
    ['POST /characters', { name: ' ' }],
    ['POST /characters', { name: 'Mo', avatarVariants: { tiny: 1 } }],
  ];
  for (const [route, body] of bad) expect.soft(await call(route, body), route).toMatchObject({ statusCode: 400 });
  expect(await call('GET /conversations')).toEqual(before);
});

test('in a message null means absent', async () => {
  const { call, conversations } = await newUser();
  const sent = { content: 'Hi', contentType: null, fileId: null, parts: [{ type: 'text', text: 'Hi', url: null }] };
  const path = `/conversations/${conversations['bojun']}/messages`;
  const { message } = await call<{ message: ServerMessage }>(`POST ${path}`, sent);
  expect([message.contentType, message.parts]).toEqual(['text', [{ type: 'text', text: 'Hi' }]]);
});

test('in a change of a character null clears a field, and an absent one stays', async () => {
  const { call } = await newUser();
  const fields = { name: 'Mo', settingPrompt: 'A baker', voiceId: 'voice-male', coverUrl: '/files/bojun-cover.svg' };
  const { character } = await call<{ character: { id: string } }>('POST /characters', fields);
  await call(`PATCH /characters/${character.id}`, { voiceId: null, coverUrl: null });
  expect(await call(`GET /characters/${character.id}`)).toMatchObject({
    agent: { ...fields, voiceId: '', coverUrl: null },
  });
});
