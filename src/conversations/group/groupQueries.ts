import { queryOptions } from '@tanstack/react-query';
import {
  type GroupFields,
  joinGroupConversation,
  removeConversationMember,
  searchGroupConversationByPublicNumericId,
  updateGroupConversation,
} from '#core/api/conversations.ts';
import type { GroupDetail } from '#core/messages/types.ts';
import { chatQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { optimistic } from '#core/query/optimistic.ts';
import { AuthStore } from '#core/session/authStore.ts';

/** Everything that shows a group. Each change below ends when the screens know of it. */
const groupKeys = (conversationId: string) => [
  chatQueryKeys.groupDetail(conversationId),
  chatQueryKeys.groupMembers(conversationId),
  chatQueryKeys.conversations(),
];

export const groupSearchQuery = (publicNumber: string) =>
  queryOptions({
    queryKey: ['group-search', publicNumber],
    queryFn: () => searchGroupConversationByPublicNumericId(Number(publicNumber)),
    staleTime: 15_000,
    retry: false,
  });

export const joinGroupMutation = mutationOptions({
  mutationFn: joinGroupConversation,
  meta: { invalidates: (_id, { conversation }) => groupKeys(conversation.id), awaitsRefetch: true },
});

export const renameGroupMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (name: string) => updateGroupConversation(conversationId, { name }),
    meta: { invalidates: groupKeys(conversationId), awaitsRefetch: true },
  });

/** Who can find the group; shown at once. */
export const publishGroupMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (changes: GroupFields, { client }) =>
      optimistic<{ conversation: GroupDetail }, unknown>(
        client,
        chatQueryKeys.groupDetail(conversationId),
        ({ conversation }) => ({ conversation: { ...conversation, ...changes } }),
        () => updateGroupConversation(conversationId, changes),
      ),
    meta: { invalidates: [chatQueryKeys.groupDetail(conversationId)], awaitsRefetch: true },
  });

/** A group ends with its owner. */
export const leaveGroupMutation = mutationOptions({
  async mutationFn(conversationId: string) {
    const userId = AuthStore.getState().user?.id;
    if (!userId) throw new Error('CURRENT_USER_NOT_FOUND');
    await removeConversationMember(conversationId, userId);
  },
  meta: { invalidates: groupKeys, awaitsRefetch: true },
});
