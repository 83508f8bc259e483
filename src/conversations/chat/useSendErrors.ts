import { useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import { MessageSendFailedError } from '#chat/send/payload.ts';
import { isRefusal } from '#core/http/apiError.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import type { UnavailableReason } from '#core/messages/types.ts';
import { currentDictionary } from '#shell/i18n/useI18n.ts';
import { markUnavailable } from './useConversationHistory.ts';

/**
 * Returns the handler for whatever could not be sent. `onNotice` shows what nothing else on the page shows;
 * `onRefused` learns that nothing can be sent any more.
 */
export function useSendErrors(
  conversationId: string,
  onNotice: (message: string) => void,
  onRefused?: (reason: UnavailableReason) => void,
) {
  const client = useQueryClient();
  return useCallback(
    (error: unknown) => {
      const reason = markUnavailable(client, conversationId, error);
      if (reason) onRefused?.(reason);
      // A message that could not be sent says so itself, in its place, but not why it was refused.
      else if (!(error instanceof MessageSendFailedError) || isRefusal(error.cause))
        onNotice(messageOf(error, currentDictionary().errors.generic));
    },
    [client, conversationId, onNotice, onRefused],
  );
}
