import { queryOptions } from '@tanstack/react-query';
import {
  addConversationMembers,
  createGroupConversation,
  getGroupConversation,
  type GroupFields,
  type GroupPeople,
  joinGroupConversation,
  removeConversationMember,
  searchGroupConversationByPublicNumericId,
  updateGroupConversation,
} from '#core/api/conversations.ts';
import { ignoreNotFound } from '#core/http/apiError.ts';
import { sendOrFind } from '#core/http/sendOrFind.ts';
import { newConversationFinder } from '#core/messages/newConversation.ts';
import type { GroupDetail } from '#core/messages/types.ts';
import { characterQueryKeys, chatQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { optimisticMutation } from '#core/query/optimistic.ts';
import { AuthStore } from '#core/session/authStore.ts';

/** Everything that shows a group. Each change below ends when the screens know of it. */
const groupKeys = (conversationId: string) => [
  chatQueryKeys.groupDetail(conversationId),
  chatQueryKeys.groupMembers(conversationId),
  chatQueryKeys.conversations(),
  characterQueryKeys.plaza(),
];

export const groupSearchQuery = (publicNumber: string) =>
  queryOptions({
    queryKey: ['group-search', publicNumber],
    queryFn: () => searchGroupConversationByPublicNumericId(Number(publicNumber)),
    staleTime: 15_000,
    retry: false,
  });

/** Gives the new group's id. */
export const createGroupMutation = mutationOptions({
  mutationFn: (group: GroupFields & GroupPeople) =>
    sendOrFind(
      async () => (await createGroupConversation(group)).conversation.id,
      newConversationFinder(({ type, name }) => type === 'group' && name === group.name),
    ),
  meta: { invalidates: [chatQueryKeys.conversations()], awaitsRefetch: true },
});

export const joinGroupMutation = mutationOptions({
  mutationFn: joinGroupConversation,
  // The chat opens next, whatever the discover page still has to fetch.
  meta: { invalidates: groupKeys, awaitsRefetch: [chatQueryKeys.conversations()] },
});

export const renameGroupMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (name: string) =>
      sendOrFind<unknown>(
        () => updateGroupConversation(conversationId, { name }),
        async () => (await getGroupConversation(conversationId)).conversation.name === name,
      ),
    meta: { invalidates: groupKeys(conversationId), awaitsRefetch: true },
  });

/** Who can find the group. */
export const publishGroupMutation = (conversationId: string) =>
  optimisticMutation({
    queryKey: chatQueryKeys.groupDetail(conversationId),
    patch: ({ conversation }: { conversation: GroupDetail }, changes: GroupFields) => ({
      conversation: { ...conversation, ...changes },
    }),
    mutationFn: (changes) => updateGroupConversation(conversationId, changes),
    alsoInvalidates: [characterQueryKeys.plaza()],
  });

export const addMembersMutation = (conversationId: string) =>
  mutationOptions({
    mutationFn: (members: Parameters<typeof addConversationMembers>[1]) =>
      addConversationMembers(conversationId, members),
    meta: { invalidates: groupKeys(conversationId), awaitsRefetch: true },
  });

/** One request a member, so it can fail half way: `onRemoved` hears of each one who is out. */
export const removeMembersMutation = (conversationId: string, onRemoved: (memberId: string) => void) =>
  mutationOptions({
    async mutationFn(memberIds: readonly string[]) {
      for (const memberId of memberIds) {
        await removeConversationMember(conversationId, memberId).catch(ignoreNotFound);
        onRemoved(memberId);
      }
    },
    meta: {
      invalidates: groupKeys(conversationId),
      awaitsRefetch: true,
    },
  });

/** A group ends with its owner. */
export const leaveGroupMutation = mutationOptions({
  async mutationFn(conversationId: string) {
    const userId = AuthStore.getState().user?.id;
    if (!userId) throw new Error('CURRENT_USER_NOT_FOUND');
    await sendOrFind<unknown>(
      () => removeConversationMember(conversationId, userId),
      async () => {
        const { status, viewerMembershipStatus } = (await getGroupConversation(conversationId)).conversation;
        return status === 'dissolved' || viewerMembershipStatus === 'left';
      },
    );
  },
  meta: { invalidates: groupKeys, awaitsRefetch: true },
});
