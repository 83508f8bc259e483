import { createPrincipalFriendshipRequest, removePrincipalFriendship } from '#core/api/friends.ts';
import { characterQueryKeys, chatQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { AuthStore } from '#core/session/authStore.ts';

export const friendSearchKeys = {
  all: ['friend-search'],
  search: (query: string) => ['friend-search', query],
} as const;

/** Asks a person to be the user's friend. Some accept at once: then the answer has the friendship. */
export const requestFriendshipMutation = mutationOptions({
  async mutationFn(targetId: string) {
    const userId = AuthStore.getState().user?.id;
    if (!userId) throw new Error('CURRENT_USER_MISSING');
    return createPrincipalFriendshipRequest({
      requester: { kind: 'user', id: userId },
      target: { kind: 'user', id: targetId },
    });
  },
  meta: {
    invalidates: [
      friendSearchKeys.all,
      chatQueryKeys.conversations(),
      relationshipQueryKeys.friends(),
      relationshipQueryKeys.friendRequests('outgoing'),
    ],
    // Until the search has come again, its button would offer the same request once more.
    awaitsRefetch: true,
  },
});

interface Friend {
  friendshipId?: string | null;
  /** When the friend is a character: its page says so, too. */
  characterId?: string | null;
}

export const endFriendshipMutation = mutationOptions({
  async mutationFn({ friendshipId }: Friend) {
    if (!friendshipId) throw new Error('FRIENDSHIP_NOT_FOUND');
    await removePrincipalFriendship(friendshipId);
  },
  meta: {
    invalidates: ({ characterId }) => [
      friendSearchKeys.all,
      chatQueryKeys.conversations(),
      relationshipQueryKeys.friends(),
      ...(characterId ? [characterQueryKeys.detail(characterId)] : []),
    ],
  },
});
