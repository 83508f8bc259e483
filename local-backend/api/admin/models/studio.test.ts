// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ImageTemplate } from '#core/api/admin/imageTemplates.ts';
import { searchInstances } from '../../../records/ai/searchInstances.ts';
import { apiKeys } from '../../../records/apiKeys.ts';
import { imageTemplates } from '../../../records/imageTemplates.ts';
import { hashToken } from '../../../server/secrets.ts';
import { connect, startService } from '../../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
let staff: Awaited<ReturnType<ReturnType<typeof connect>['newUser']>>;
beforeAll(async () => {
  service = await startService();
  staff = await connect(service.place, 'studio').newUser({ role: 'ADMIN' });
});
afterAll(() => service.close());

test('of an API key only a hash is kept, and not even that is listed', async () => {
  const fields = { name: '看板', scopes: ['ops:users'] };
  const { id, key } = await staff.call<{ id: string; key: string }>('POST /v1/admin/api-keys', fields);
  expect(apiKeys.need(id).keyHash).toBe(hashToken(key));
  expect(JSON.stringify(apiKeys.all())).not.toContain(key);
  expect(JSON.stringify(await staff.call('GET /v1/admin/api-keys'))).not.toContain(hashToken(key));
});

test.each([
  ['tvly-0123456789abcdefghij', 'tvly****ghij'],
  ['tiny-key', '****'],
])('of the search key %s only %s is kept', async (apiKey, apiKeyMasked) => {
  const fields = { providerId: 'tavily', name: '备用', apiKey, enabled: true, priority: 0 };
  expect(await staff.call('POST /v1/admin/search-provider-instances', fields)).toMatchObject({ apiKeyMasked });
  expect(JSON.stringify(searchInstances.all())).not.toContain(apiKey);
});

test('a reset keeps the history, and neither the version in force nor a built-in slot can be deleted', async () => {
  const slots = '/v1/admin/global-prompt-snippets';
  expect(await staff.call(`POST ${slots}/base_voice/reset`, {})).toMatchObject({ customized: false, version: 4 });
  expect(await staff.call(`DELETE ${slots}/base_voice/versions/4`)).toMatchObject({ statusCode: 409 });
  expect(await staff.call(`DELETE ${slots}/dynamic/base_voice`)).toMatchObject({ statusCode: 409 });
  await staff.call(`DELETE ${slots}/base_voice/versions/2`);
  expect(await staff.call(`GET ${slots}/base_voice/versions`)).toMatchObject({
    data: [{ version: 4 }, { version: 3 }, { version: 1 }],
  });
});

test("a saved image template keeps its other language, loses a deleted preview, and can't take another's key", async () => {
  const templates = '/v1/admin/image-generation/templates';
  const [first, second] = (await staff.call<{ data: ImageTemplate[] }>(`GET ${templates}`)).data;
  const { name, styleTags } = imageTemplates.need(first?.id);
  await staff.call(`PATCH ${templates}/${first?.id}`, { ...first, promptTemplate: '水彩' });
  expect(imageTemplates.need(first?.id)).toMatchObject({ name, styleTags, promptTemplate: '水彩' });

  const form = new FormData();
  form.set('file', new File(['picture'], 'a.png', { type: 'image/png' }));
  const { id: previewFileId } = await staff.call('POST /files', form);
  const withPreview = { ...first, previewFileId };
  await staff.call(`PATCH ${templates}/${first?.id}`, withPreview);
  await staff.call(`DELETE /v1/admin/files/items/${String(previewFileId)}`);
  expect(await staff.call(`PATCH ${templates}/${first?.id}`, withPreview)).toMatchObject({
    template: { previewFileId: null, previewImageUrl: null },
  });

  const namesake = { ...first, templateKey: second?.templateKey };
  expect(await staff.call(`PATCH ${templates}/${first?.id}`, namesake)).toMatchObject({ statusCode: 409 });
});
