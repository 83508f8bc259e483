import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { ProfileSettingsPage } from './ProfileSettingsPage.tsx';

afterEach(() => vi.unstubAllGlobals());

test('nothing can be saved before the profile has arrived', async () => {
  let answer: (profile: object) => void = () => {};
  stubBackend(() => new Promise((resolve) => (answer = resolve)));
  const container = await render(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <ProfileSettingsPage />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const save = container.querySelector('[data-testid=profile-settings-btn-save]');
  expect(save).toHaveProperty('disabled', true);
  answer({ id: 'me', nickname: 'Ning', timezone: 'UTC' });
  await vi.waitFor(() => expect(save).toHaveProperty('disabled', false));
});
