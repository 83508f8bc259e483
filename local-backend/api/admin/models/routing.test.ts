// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ModelScene } from '#core/api/admin/modelRouting.ts';
import { modelPackages } from '../../../records/ai/packages.ts';
import { rulesOf } from '../../../records/ai/routing.ts';
import { messages } from '../../../records/messages.ts';
import { connect, startService } from '../../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const newStaff = () => connect(service.place, 'routing').newUser({ role: 'ADMIN' });
const chainOf = (modelRef: string) => [{ modelRef, routingMode: 'primary', priority: 1 }];

test.each([
  ['an unknown model', { taskType: 'chat', configs: chainOf('qingya/nothing') }, 400],
  ['a model that is switched off', { taskType: 'chat', configs: chainOf('marram/preview/sandpiper') }, 409],
  ['another task type', { taskType: 'image', configs: chainOf('qingya/qianxi-3') }, 400],
])('making a model primary is refused for %s, and the chain stays', async (_, body, statusCode) => {
  const staff = await newStaff();
  const before = rulesOf('chat', 'chat.group');
  expect(await staff.call('PUT /v1/admin/model-scenes/chat.group/routing', body)).toMatchObject({ statusCode });
  expect(rulesOf('chat', 'chat.group')).toEqual(before);
});

test('a scene whose chain is cleared inherits that of its task type', async () => {
  const staff = await newStaff();
  await staff.call('POST /v1/admin/model-routing/task-types/chat/replace', { configs: chainOf('qingya/qianxi-3') });
  const effective = () => staff.call('GET /v1/admin/model-routing/effective/execution-targets/chat.group');
  expect(await effective()).toMatchObject({ source: 'database', data: [{ model_id: 'dune-small' }, {}] });

  await staff.call('POST /v1/admin/model-routing/execution-targets/chat.group/replace', {
    taskType: 'chat',
    configs: [],
  });
  expect(await effective()).toMatchObject({ source: 'task_type', data: [{ model_id: 'qianxi-3' }] });
});

test('a saved package keeps what the form does not show, and there is one default', async () => {
  const staff = await newStaff();
  const fields = { name: 'Slow-cooked', priceLabel: 'Dear', isDefault: true };
  await staff.call('PATCH /v1/admin/model-packages/package-slow', fields);
  expect(modelPackages.all().filter(({ isDefault }) => isDefault)).toMatchObject([
    { name: { zh: '慢炖', en: 'Slow-cooked' }, priceLabel: 'Dear', vipRequired: true },
  ]);
});

test('pictures, spoken words and transcripts count in their scenes, and keep to their quotas', async () => {
  const client = connect(service.place, 'scenes');
  const { call, user, accessToken, conversations } = await client.newUser({
    role: 'ADMIN',
    conversations: [{ with: 'bojun' }],
  });
  const uses = async () => {
    const { data } = await call<{ data: ModelScene[] }>('GET /v1/admin/model-scenes');
    const usageOf = (key: string) => data.find((scene) => scene.key === key)?.usage;
    const [drawn, spoken, heard] = ['create.portrait', 'chat.speak', 'chat.listen'].map(usageOf);
    return [drawn?.generatedImages, spoken?.audioCalls, heard?.audioCalls].map(Number);
  };
  const useAll = async () => {
    const form = new FormData();
    form.set('file', new File(['sound'], 'note.webm', { type: 'audio/webm' }));
    const { id: fileId } = await call('POST /files', form);
    const voice = { contentType: 'voice', content: '', fileId };
    const path = `/conversations/${conversations['bojun']}/messages`;
    const { message } = await call<{ message: { id: string } }>(`POST ${path}`, voice);
    await client.call('POST /test/clock', { advance: 2000 });
    const { fileIds, code } = await call('POST /image-gen', { description: 'a fox', n: 2 });
    const { status } = await client.send('POST /tts/synthesize-stream', { text: 'Good night' }, accessToken);
    return { drawn: fileIds ?? code, spoken: status, heard: messages.get(message.id)?.transcriptStatus };
  };

  const [drawn = 0, spoken = 0, heard = 0] = await uses();
  expect(await useAll()).toEqual({ drawn: [expect.anything(), expect.anything()], spoken: 200, heard: 'done' });
  const after = [drawn + 2, spoken + 1, heard + 1];
  expect(await uses()).toEqual(after);

  for (const agentKey of ['conversation', 'character-init']) {
    const policy = { agentKey, scope: 'user', scopeId: user.id, period: 'day', callLimit: 0, enabled: true };
    await call('POST /v1/admin/quota/policies', policy);
  }
  expect(await useAll()).toEqual({ drawn: 'AGENT_QUOTA_EXCEEDED', spoken: 409, heard: 'failed' });
  expect(await uses()).toEqual(after);
});
