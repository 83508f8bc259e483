import { queryOptions } from '@tanstack/react-query';
import {
  archiveSession,
  createConversationSession,
  exportSession,
  forkSession,
  getConversationSessions,
  type NewSession,
  promoteSession,
  resetConversationMemory,
  resetConversationSession,
  resumeSession,
} from '#core/api/conversations.ts';
import { deleteLocalConversation } from '#core/messages/localStore.ts';
import { createMessagePage } from '#core/messages/model.ts';
import { updateCachedMessages } from '#core/messages/queries.ts';
import { syncConversation } from '#core/messages/sync.ts';
import { saveBlob } from '#core/platform/saveFile.ts';
import { chatQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { failureText } from '#shell/notices/failureText.ts';

const sessionQueryKeys = {
  all: ['sessions'],
  list: (conversationId: string, status: string) => ['sessions', 'list', conversationId, status],
} as const;

/** Sessions show in two lists: their own and that of the conversations. */
const sessionListKeys = [sessionQueryKeys.all, chatQueryKeys.conversations()];

const statusFilters = { active: 'active,ended', archived: 'archived' };
export type SessionList = keyof typeof statusFilters;

export const sessionsQuery = (conversationId: string, list: SessionList) =>
  queryOptions({
    queryKey: sessionQueryKeys.list(conversationId, statusFilters[list]),
    queryFn: async () => (await getConversationSessions(conversationId, statusFilters[list])).sessions,
    enabled: conversationId !== '',
  });

/**
 * Returns the id of the conversation to open. `made` keeps the ids of created sessions by their memory setting: when
 * only the promotion has failed, a retry creates no second session.
 */
export const createSessionMutation = (conversationId: string, made: Map<string, string>) =>
  mutationOptions({
    async mutationFn({ becomesMain, ...session }: NewSession & { becomesMain: boolean }) {
      const id = made.get(session.memoryIsolation) ?? (await createConversationSession(conversationId, session)).id;
      made.set(session.memoryIsolation, id);
      return becomesMain ? (await promoteSession(id)).conversationId : id;
    },
    meta: { invalidates: sessionListKeys },
  });

/** "dream" goes on in a copy, as if no time had passed. */
export type ResumeChoice = 'continue' | 'dream';

export const resumeSessionMutation = mutationOptions({
  mutationFn: ({ sessionId, choice }: { sessionId: string; choice: ResumeChoice }) =>
    choice === 'dream' ? forkSession(sessionId) : resumeSession(sessionId),
  meta: { invalidates: sessionListKeys, errorText: failureText },
});

export const archiveSessionMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: archiveSession,
    onSuccess(_answer, sessionId, _context, { client }) {
      const { queryKey } = sessionsQuery(conversationId, 'active');
      client.setQueryData(queryKey, (sessions) => sessions?.filter(({ id }) => id !== sessionId));
    },
    meta: { invalidates: sessionListKeys },
  });

export const promoteSessionMutation = mutationOptions({
  mutationFn: promoteSession,
  onSuccess: ({ conversationId, previousMainConversationId }) =>
    trackEvent('session_promoted_to_main', { sessionId: conversationId, previousMainConversationId }),
  meta: { invalidates: sessionListKeys, errorText: failureText },
});

export const exportSessionMutation = mutationOptions({
  mutationFn: exportSession,
  onSuccess: ({ content, filename }) => saveBlob(new Blob([content], { type: 'text/plain;charset=utf-8' }), filename),
  meta: { errorText: failureText },
});

/** The character begins anew with an empty conversation, and keeps what it remembers. */
export const resetSessionMutation = mutationOptions({
  mutationFn: resetConversationSession,
  async onSuccess(_answer, conversationId, _context, { client }) {
    ChatRuntimeStore.getState().resetRuntimeState();
    await deleteLocalConversation(conversationId);
    updateCachedMessages(client, conversationId, () => createMessagePage([]));
    // Brings the new opening line; should it fail, the next visit does.
    syncConversation(client, conversationId).catch(() => {});
  },
  meta: { invalidates: sessionListKeys },
});

/** The character forgets the user, and the conversation stays. */
export const resetMemoryMutation = mutationOptions({
  mutationFn: resetConversationMemory,
  meta: { invalidates: (conversationId) => [...sessionListKeys, chatQueryKeys.runtime(conversationId)] },
});
