import { useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import { MessageSendFailedError } from '#chat/send/payload.ts';
import { noteUnavailable } from './useConversationHistory.ts';

/** Gives the function that is told why something could not be sent; `say` shows what nothing else on the page shows. */
export function useSendErrors(conversationId: string, say: (message: string) => void) {
  const client = useQueryClient();
  return useCallback(
    (error: unknown) => {
      // A message that could not be sent says so itself, in its place.
      if (noteUnavailable(client, conversationId, error) || error instanceof MessageSendFailedError) return;
      say(error instanceof Error ? error.message : String(error));
    },
    [client, conversationId, say],
  );
}
