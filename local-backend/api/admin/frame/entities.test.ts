// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import { traces } from '../../../records/traces.ts';
import { connect, startService } from '../../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('staff read a group, a character and a trace that they have no part in', async () => {
  const client = connect(service.place, 'entities');
  const staff = await client.newUser({ role: 'ADMIN' });
  const owner = await client.newUser({ nickname: 'Mara', conversations: [{ with: 'kojo' }] });
  const { conversation } = await owner.call<{ conversation: { id: string } }>('POST /conversations/group', {
    characterIds: ['kojo'],
  });

  expect(await staff.call(`GET /v1/admin/group-chats/${conversation.id}`)).toMatchObject({
    owner: { id: owner.user.id, nickname: 'Mara' },
    members: [{ type: 'user' }, { type: 'character', id: 'kojo' }],
  });
  const privateChat = await staff.call(`GET /v1/admin/group-chats/${owner.conversations['kojo']}`);
  expect(privateChat).toMatchObject({ statusCode: 404 });
  expect(await staff.call('GET /v1/admin/character-agents/kojo')).toMatchObject({ id: 'kojo', status: 'active' });

  const id = traces.all()[0]?.id;
  expect(await staff.call(`GET /v1/admin/llm-traces/${id}`)).toMatchObject({ trace: { id } });
});
