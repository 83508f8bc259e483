import { QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { render } from '#core/testing/render.ts';
import { NewSessionDialog } from './NewSessionDialog.tsx';
import { buildSessionSceneConfig, type SessionMode } from './sessionModes.ts';

const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
const click = (testId: string) => act(async () => find(testId)?.click());

async function open(mode: SessionMode) {
  const onSessionCreated = vi.fn();
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <NewSessionDialog mode={mode} conversationId="c" onClose={() => {}} onSessionCreated={onSessionCreated} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  return onSessionCreated;
}

test('a session that could not become the main one is not made a second time', async () => {
  let promotion: number | object = 503;
  const { count } = stubBackend(({ route }) => (route.endsWith('/promote') ? promotion : { id: 'new' }));
  const onSessionCreated = await open('text_chat');
  await click('session-overwrite-history');
  await click('session-create-submit');
  await vi.waitFor(() => expect(document.body.textContent).toContain('创建失败，请稍后再试'));
  promotion = { conversationId: 'main' };
  await click('session-create-submit');
  await vi.waitFor(() => expect(onSessionCreated).toHaveBeenCalledWith('main'));
  expect(count('POST /conversations/c/sessions')).toBe(1);
});

test('a chat without memory is made only after a question', async () => {
  const { sent } = stubBackend(() => ({ id: 'new' }));
  await open('text_chat');
  await click('session-keep-memory');
  await click('session-create-submit');
  expect(sent).toEqual([]);
  await click('session-confirm-no-memory');
  expect(sent[0]?.body).toEqual({ mode: 'text_chat', title: '新聊天', memoryIsolation: 'independent' });
});

test('a story has a scene when the user has written a plot', () => {
  expect(buildSessionSceneConfig('story_roleplay', ' 雨夜 ')).toMatchObject({
    presetId: 'user_story',
    description: '雨夜',
  });
  expect(buildSessionSceneConfig('long_form', '  ')).toBeUndefined();
});
