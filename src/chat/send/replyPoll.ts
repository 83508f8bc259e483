import type { QueryClient } from '@tanstack/react-query';
import { poll } from '#core/lib/async.ts';
import { receiveMessage } from '#core/messages/intake.ts';
import { hasSeq } from '#core/messages/model.ts';
import { syncConversation } from '#core/messages/sync.ts';
import { realtimeSocket } from '#core/realtime/socket.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';

const REPLY_POLL_INTERVAL_MS = 2000;
const REPLY_POLL_WINDOW_MS = 45_000;

/**
 * Asks for the answer to a message while there is no live connection to bring it: until one has come, the connection
 * is back, a request fails or it has taken too long.
 */
export async function pollRepliesWithoutSocket(client: QueryClient, conversationId: string, seq: number) {
  const connected = new AbortController();
  const stopListening = realtimeSocket.on('AUTH_OK', () => connected.abort());
  const polling = { interval: REPLY_POLL_INTERVAL_MS, timeout: REPLY_POLL_WINDOW_MS, signal: connected.signal };
  try {
    await poll(polling, async () => {
      const { messages } = await syncConversation(client, conversationId, 'newer');
      const replies = messages.filter((message) => hasSeq(message) && message.seq > seq && !message.isStreaming);
      if (replies.length === 0) return undefined;
      for (const reply of replies) receiveMessage(client, conversationId, reply);
      ChatRuntimeStore.getState().setIsAiThinkingForConversation(conversationId, false);
      return replies;
    });
  } catch {
    // The live connection brings what is missing when it comes back.
  } finally {
    stopListening();
  }
}
