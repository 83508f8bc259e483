import { type QueryClient, queryOptions } from '@tanstack/react-query';
import { searchUsers } from '#core/api/account.ts';
import { createPrincipalFriendshipRequest, removePrincipalFriendship, type PrincipalRef } from '#core/api/friends.ts';
import { ignoreNotFound } from '#core/http/apiError.ts';
import { conversationsQueryOptions } from '#core/messages/conversationsQuery.ts';
import {
  characterQueryKeys,
  chatQueryKeys,
  feedQueryKeys,
  profileQueryKeys,
  relationshipQueryKeys,
} from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { failureText } from '#shell/notices/failureText.ts';

export const friendSearchQuery = (text: string) =>
  queryOptions({
    queryKey: [...relationshipQueryKeys.friendSearches(), text],
    queryFn: () => searchUsers(text),
    enabled: text !== '',
    staleTime: 15_000,
  });

/** All that shows who the user's friends are, or what they have posted. */
export const friendshipKeys = [
  relationshipQueryKeys.all,
  profileQueryKeys.all,
  relationshipQueryKeys.friendSearches(),
  chatQueryKeys.conversations(),
  feedQueryKeys.circle(),
];

/** An open chat shows how the two stand at once, before the list has been fetched again. */
function setFriendshipStatus(client: QueryClient, peerUserId: string, friendshipStatus: string): void {
  client.setQueryData(conversationsQueryOptions.queryKey, (conversations) =>
    conversations?.map((entry) =>
      entry.peerUser?.id === peerUserId ? { ...entry, peerUser: { ...entry.peerUser, friendshipStatus } } : entry,
    ),
  );
}

export async function requestFriendship(target: PrincipalRef) {
  const userId = AuthStore.getState().user?.id;
  if (!userId) throw new Error('CURRENT_USER_MISSING');
  return createPrincipalFriendshipRequest({ requester: { kind: 'user', id: userId }, target });
}

/** Asks a person to be the user's friend. Some accept at once, and the answer says so. */
export const requestFriendshipMutation = mutationOptions({
  mutationFn: (targetId: string) => requestFriendship({ kind: 'user', id: targetId }),
  onSuccess: ({ autoAccepted, friendship }, targetId, _context, { client }) =>
    setFriendshipStatus(client, targetId, autoAccepted || friendship ? 'friend' : 'outgoing_pending'),
  meta: {
    invalidates: friendshipKeys,
    // Until the search has come again, its button would offer the same request once more.
    awaitsRefetch: true,
    errorText: failureText,
  },
});

interface Friend {
  friendshipId?: string | null;
  /** When the friend is a person whose chat is on screen. */
  peerUserId?: string | null;
  /** When the friend is a character: its page says so, too. */
  characterId?: string | null;
}

export const endFriendshipMutation = mutationOptions({
  async mutationFn({ friendshipId }: Friend) {
    if (!friendshipId) throw new Error('FRIENDSHIP_NOT_FOUND');
    await removePrincipalFriendship(friendshipId).catch(ignoreNotFound);
  },
  onSuccess(_answer, { peerUserId }, _context, { client }) {
    if (peerUserId) setFriendshipStatus(client, peerUserId, 'none');
  },
  meta: {
    invalidates: ({ characterId }) => [
      ...friendshipKeys,
      ...(characterId ? [characterQueryKeys.detail(characterId)] : []),
    ],
  },
});
