import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { queryClient } from '#core/query/client.ts';
import { realtimeSocket } from '#core/realtime/socket.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { FakeSocket } from '#core/testing/fakeSocket.ts';
import { render } from '#core/testing/render.ts';
import { useChatMessages } from './useChatMessages.ts';

const Stop = () => <button onClick={useChatMessages('c1').stopGenerating} />;

test('a reply can be stopped while it is written', async () => {
  FakeSocket.install();
  realtimeSocket.connect('t1');
  FakeSocket.last.open();
  const page = await render(
    <QueryClientProvider client={queryClient}>
      <Stop />
    </QueryClientProvider>,
  );
  const stop = () => page.querySelector('button')?.click();
  const stops = () => FakeSocket.last.sent.filter(({ type }) => type === 'chat_interrupt');
  ChatRuntimeStore.getState().setConversationId('c1');
  stop();
  expect(stops()).toEqual([]);
  ChatRuntimeStore.getState().appendStreamDeltaToConversation('c1', 'm1');
  stop();
  expect(stops()).toMatchObject([{ agentId: 'c1', payload: { sessionId: 'c1', streamMessageId: 'm1' } }]);
});
