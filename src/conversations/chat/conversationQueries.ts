import { queryOptions } from '@tanstack/react-query';
import {
  type ConversationSettings,
  createConversationReport,
  getConversationMemberSettings,
  getConversationSettings,
  type ReplyOutputMode,
  setConversationMuted,
  updateConversationSettings,
} from '#core/api/conversations.ts';
import type { Conversation } from '#core/messages/types.ts';
import { chatQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { optimistic } from '#core/query/optimistic.ts';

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

/** Whether the character writes or speaks; shown at once. */
export function replyOutputModeMutation(conversationId: string) {
  const { queryKey } = conversationSettingsQuery(conversationId);
  return mutationOptions({
    mutationFn: (replyOutputMode: ReplyOutputMode, { client }) =>
      optimistic<ConversationSettings, ConversationSettings>(
        client,
        queryKey,
        ({ settings }) => ({ settings: { ...settings, replyOutputMode } }),
        () => updateConversationSettings(conversationId, { replyOutputMode }),
      ),
    onSuccess: (answer, _mode, _context, { client }) => client.setQueryData(queryKey, answer),
    meta: { invalidates: [queryKey], invalidatesOnError: [queryKey], awaitsRefetch: true },
  });
}

const unreadCountKeys = [chatQueryKeys.conversations(), relationshipQueryKeys.badgeSummary()];

/** Shown at once. */
export const muteConversationMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (muted: boolean, { client }) =>
      optimistic<Conversation[], void>(
        client,
        chatQueryKeys.conversations(),
        (list) => list.map((entry) => (entry.id === conversationId ? { ...entry, muted } : entry)),
        () => setConversationMuted(conversationId, muted),
      ),
    meta: { invalidates: unreadCountKeys, invalidatesOnError: unreadCountKeys },
  });

export const reportConversationMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (fields: { category: string; description: string }) => createConversationReport(conversationId, fields),
  });
