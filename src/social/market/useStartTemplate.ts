import { useMutation } from '@tanstack/react-query';
import { characterListKeys } from '#characters/characterQueries.ts';
import { useOpenConversation } from '#conversations/useOpenConversation.ts';
import { instantiateTemplateForUser } from '#core/api/agents.ts';
import { logger } from '#core/platform/logger.ts';

/**
 * `mutate(templateId)` makes the user a character from a template and opens its chat, first in the list. Once the
 * service has answered, the start has succeeded: a second try would make a duplicate.
 */
export function useStartTemplate({ onStarted }: { onStarted?: () => void } = {}) {
  const openConversation = useOpenConversation();
  return useMutation({
    mutationFn: instantiateTemplateForUser,
    // The page may have another address when the answer comes.
    onMutate: () => openConversation,
    async onSuccess({ conversationId }, _templateId, openFromPress) {
      await openFromPress(conversationId, { isNew: true });
      onStarted?.();
    },
    onError: (error) => logger.error('instantiate template failed', error),
    meta: { invalidates: characterListKeys },
  });
}
