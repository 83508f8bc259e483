// @vitest-environment node
import { expect, onTestFinished, test } from 'vitest';
import { templates } from '../../records/templates.ts';
import { connect, startService } from '../../testClient.ts';

test('a template that is not on show is neither listed nor started', async () => {
  const service = await startService();
  onTestFinished(service.close);
  const user = await connect(service.place, 'templates').newUser();
  templates.patch('template-irma', { visibility: 'private' });
  for (const list of ['/templates', '/templates?visibility=public,private', '/characters/templates']) {
    const answer = JSON.stringify(await user.call(`GET ${list}`));
    expect(answer).toContain('template-bojun');
    expect(answer).not.toContain('template-irma');
  }
  expect(await user.call('POST /templates/template-irma/instantiate', {})).toMatchObject({ statusCode: 404 });
});
