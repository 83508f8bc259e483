// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import { templates } from '../../records/templates.ts';
import { connect, startService } from '../../testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('a public character is found by what its creator says of it, and introduced so', async () => {
  const user = await connect(service.place, 'templates').newUser();
  const publicIntro = 'Repairs clocks by the harbour.';
  await user.call('POST /characters', { name: 'Tove', isPublic: true, publicIntro });
  expect(await user.call('GET /templates?q=CLOCKS')).toMatchObject({
    templates: [{ name: 'Tove', tagline: publicIntro }],
  });
});

test('a template that is not on show is neither listed nor started', async () => {
  const user = await connect(service.place, 'templates').newUser();
  templates.patch('template-irma', { visibility: 'private' });
  for (const list of ['/templates', '/templates?visibility=public,private', '/characters/templates']) {
    const answer = JSON.stringify(await user.call(`GET ${list}`));
    expect(answer).toContain('template-bojun');
    expect(answer).not.toContain('template-irma');
  }
  expect(await user.call('POST /templates/template-irma/instantiate', {})).toMatchObject({ statusCode: 404 });
});
