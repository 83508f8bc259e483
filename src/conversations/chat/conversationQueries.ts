import { queryOptions } from '@tanstack/react-query';
import { shareCharacter } from '#core/api/characters.ts';
import {
  type ConversationSettings,
  createConversationReport,
  getConversationMemberSettings,
  getConversationSettings,
  type ReplyOutputMode,
  searchConversationMessages,
  setConversationMuted,
  updateConversationSettings,
} from '#core/api/conversations.ts';
import { patchPerCharacterPreference } from '#core/api/settings.ts';
import type { Conversation } from '#core/messages/types.ts';
import { chatQueryKeys, proactiveQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { optimistic } from '#core/query/optimistic.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';

const MAX_HITS = 20;

/** What was said in a conversation. */
export const messageSearchQuery = (conversationId: string, text: string) =>
  queryOptions({
    queryKey: ['conversation-message-search', conversationId, text],
    queryFn: () => searchConversationMessages(conversationId, { q: text, limit: MAX_HITS }),
    enabled: text !== '',
    staleTime: 15_000,
    retry: false,
  });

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

export const unreadCountKeys = [chatQueryKeys.conversations(), relationshipQueryKeys.badgeSummary()];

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

/** Takes the time until which the character writes nothing unasked. */
export const muteCharacterMutation = (characterId: string) =>
  mutationOptions({
    mutationFn: (until: number) =>
      patchPerCharacterPreference(characterId, { enabled: false, muteUntil: new Date(until).toISOString() }),
    onSuccess(preferences, _until, _context, { client }) {
      trackEvent('conversation_muted', { conversationId: characterId });
      client.setQueryData(proactiveQueryKeys.pushPreferences(), preferences);
    },
  });

/** The friend finds the character in a chat, whose id is in the answer. */
export const shareCharacterMutation = mutationOptions({
  mutationFn: shareCharacter,
  meta: { invalidates: [chatQueryKeys.conversations()], awaitsRefetch: true },
});

export const reportConversationMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (fields: { category: string; description: string }) => createConversationReport(conversationId, fields),
  });
