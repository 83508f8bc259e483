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
import { optimisticMutation } from '#core/query/optimistic.ts';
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

/** Whether the character writes or speaks. */
export const replyOutputModeMutation = (conversationId: string) =>
  optimisticMutation({
    queryKey: conversationSettingsQuery(conversationId).queryKey,
    patch: ({ settings }: ConversationSettings, replyOutputMode: ReplyOutputMode) => ({
      settings: { ...settings, replyOutputMode },
    }),
    mutationFn: (replyOutputMode) => updateConversationSettings(conversationId, { replyOutputMode }),
  });

export const unreadCountKeys = [chatQueryKeys.conversations(), relationshipQueryKeys.badgeSummary()];

export const muteConversationMutation = (conversationId: string) =>
  optimisticMutation({
    queryKey: chatQueryKeys.conversations(),
    entryId: conversationId,
    patch: (list: Conversation[], muted: boolean) =>
      list.map((entry) => (entry.id === conversationId ? { ...entry, muted } : entry)),
    mutationFn: (muted) => setConversationMuted(conversationId, muted),
    alsoInvalidates: [relationshipQueryKeys.badgeSummary()],
  });

/** Takes the time until which the character writes nothing unasked. */
export const muteCharacterMutation = (characterId: string) =>
  mutationOptions({
    mutationFn: (until: number) =>
      patchPerCharacterPreference(characterId, { enabled: false, muteUntil: new Date(until).toISOString() }),
    onSuccess: () => trackEvent('conversation_muted', { conversationId: characterId }),
    meta: { invalidates: [proactiveQueryKeys.pushPreferences()] },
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
