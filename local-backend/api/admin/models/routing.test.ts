// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import { modelPackages } from '../../../records/ai/packages.ts';
import { rulesOf } from '../../../records/ai/routing.ts';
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
