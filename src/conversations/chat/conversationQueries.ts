import { queryOptions } from '@tanstack/react-query';
import { getConversationMemberSettings, getConversationSettings } from '#core/api/conversations.ts';

export const conversationSettingsQuery = (conversationId: string) =>
  queryOptions({
    queryKey: ['conversation-settings', conversationId],
    queryFn: () => getConversationSettings(conversationId),
    enabled: conversationId !== '',
    staleTime: 30_000,
  });

/** What the user has chosen for a group; the other members see nothing of it. */
export const conversationMemberSettingsQuery = (conversationId: string) =>
  queryOptions({
    queryKey: ['conversation-member-settings', conversationId],
    queryFn: () => getConversationMemberSettings(conversationId),
    enabled: conversationId !== '',
    staleTime: 30_000,
  });
