import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { getDraftToken, setDraftToken } from '#auth/preRegisterDraft.ts';
import { IdentityStore } from '#core/session/identityStore.ts';
import { setAccessToken } from '#core/session/tokens.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { DraftCommitter } from './DraftCommitter.tsx';

it.each([
  ['committed', 200, null],
  ['refused', 409, null],
  ['held up by the service', 503, 'draft'],
  ['lost on the way', undefined, 'draft'],
])('lets the user in; a questionnaire that was %s (%s) leaves the token %s', async (_what, answer, token) => {
  localStorage.setItem('__force_platform', 'ios');
  IdentityStore.setState({ identity: { kind: 'user', userId: 'u', sessionId: '' }, hydrated: true });
  setAccessToken('token');
  setDraftToken('draft');
  const backend = stubBackend(({ route }) => (route.endsWith('/draft/commit') ? answer : undefined));

  const screen = await render(
    <QueryClientProvider client={new QueryClient()}>
      <DraftCommitter>Welcome</DraftCommitter>
    </QueryClientProvider>,
  );
  await act(() => vi.waitFor(() => expect(screen.textContent).toBe('Welcome')));
  expect(backend.sent[0]?.headers.get('X-Draft-Token')).toBe('draft');
  expect(getDraftToken()).toBe(token);
});
