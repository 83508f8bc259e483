import { QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import type { ChatMessage } from '#core/messages/types.ts';
import { queryClient, refetchStale } from '#core/query/client.ts';
import { ToastStore } from '#core/status/toasts.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { MessageBubble } from './bubble/MessageBubble.tsx';

const HOUR_MS = 3600_000;

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('pictures and voices keep their address until it no longer loads', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { sent } = stubBackend(({ route }) => ({ url: `https://files.test/${route.at(-8)}?signed=${sent.length}` }));
  const message: ChatMessage = { id: 'm', role: 'agent', content: '', timestamp: '' };
  const show = () =>
    render(
      <QueryClientProvider client={queryClient}>
        <MessageBubble message={{ ...message, contentType: 'image', fileId: 'p' }} />
        <MessageBubble message={{ ...message, contentType: 'voice', fileId: 'v' }} />
      </QueryClientProvider>,
    );
  const opened = vi.spyOn(HTMLMediaElement.prototype, 'src', 'set');
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const page = await show();
  const toggle = await vi.waitUntil(() =>
    page.querySelector<HTMLElement>('button:not([disabled])[data-testid=voice-bubble-toggle]'),
  );
  const picture = await vi.waitUntil(() => page.querySelector('img'));

  vi.setSystemTime(Date.now() + HOUR_MS);
  await act(refetchStale);
  await show();
  expect(sent).toHaveLength(2);

  const fail = () => act(async () => picture.dispatchEvent(new Event('error')));
  await fail();
  await vi.waitFor(() => expect(picture.src).toBe('https://files.test/p?signed=3'));
  await fail();
  expect(sent, 'a new address is not the fault').toHaveLength(3);

  const error = vi.spyOn(HTMLMediaElement.prototype, 'error', 'get').mockReturnValue({} as MediaError);
  await act(async () => toggle.click());
  await vi.waitFor(() => expect(opened).toHaveBeenLastCalledWith('https://files.test/v?signed=4'));
  expect(played, 'pressed once').toHaveBeenCalledTimes(2);
  await vi.waitFor(() => expect(ToastStore.getState().toasts).toMatchObject([{ message: '语音不可用' }]));
  error.mockReturnValue(null);
});
