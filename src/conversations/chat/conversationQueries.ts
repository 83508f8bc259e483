import { queryOptions } from '@tanstack/react-query';
import { getConversationSettings } from '#core/api/conversations.ts';

export const conversationSettingsQuery = (conversationId: string) =>
  queryOptions({
    queryKey: ['conversation-settings', conversationId],
    queryFn: () => getConversationSettings(conversationId),
    enabled: conversationId !== '',
    staleTime: 30_000,
  });
