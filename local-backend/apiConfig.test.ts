// @vitest-environment node
import { afterAll, expect, test } from 'vitest';
import type { UserApiConfig } from '#core/api/apiConfig.ts';
import { userProviders } from './records/ai/userProviders.ts';
import { connect, startService } from './testClient.ts';

const { place, close } = await startService();
afterAll(close);
const { newUser } = connect(place, 'api-config');

test('a provider is its owner’s alone, and its key is neither kept nor answered', async () => {
  const [owner, stranger] = [await newUser(), await newUser()];
  const body = { providerId: 'tavily', baseUrl: 'https://search.test', apiKey: 'sk-secret', modelName: 'web_search' };
  const { config } = await owner.call<{ config: UserApiConfig }>('POST /api-config', body);
  expect(await stranger.call('GET /api-config')).toEqual({ configs: [] });
  expect(await stranger.call(`DELETE /api-config/${config.id}`)).toMatchObject({ statusCode: 404 });

  const listed = await owner.call('GET /api-config');
  expect(listed).toMatchObject({ configs: [{ providerName: 'Tavily', configType: 'search' }] });
  const refusal = await owner.call('POST /api-config', { ...body, baseUrl: 'javascript:alert(1)' });
  expect(refusal).toMatchObject({ statusCode: 400 });
  expect(JSON.stringify([config, listed, refusal, userProviders.all()])).not.toContain('sk-secret');
});

test.each([
  ['a locked package', 'chat.private', 'package-slow', 403],
  ['an unknown package', 'chat.private', 'none', 400],
  ['an unknown scene', 'none', 'package-quick', 404],
])('%s cannot be chosen', async (_, scene, packageId, statusCode) => {
  const user = await newUser();
  expect(await user.call(`PUT /api-config/model-package-selections/${scene}`, { packageId })).toMatchObject({
    statusCode,
  });
});
