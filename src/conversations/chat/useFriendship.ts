import { useMutation, useQueryClient } from '@tanstack/react-query';
import { createPrincipalFriendshipRequest, removePrincipalFriendship } from '#core/api/friends.ts';
import type { Conversation } from '#core/messages/types.ts';
import { chatQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { AuthStore } from '#core/session/authStore.ts';
import type { PrivateConversation } from '#conversations/home/privateConversation.ts';

type Friend = Pick<PrivateConversation, 'conversationId' | 'peerUserId' | 'deleteFriendshipId'>;

/** Makes and ends the friendship with the other side of a private conversation. */
export function useFriendship({ conversationId, peerUserId, deleteFriendshipId }: Friend) {
  const client = useQueryClient();

  const noteStatus = (friendshipStatus: string) => {
    client.setQueryData<Conversation[]>(chatQueryKeys.conversations(), (list) =>
      list?.map((entry) =>
        entry.id === conversationId && entry.peerUser
          ? { ...entry, peerUser: { ...entry.peerUser, friendshipStatus } }
          : entry,
      ),
    );
    void client.invalidateQueries({ queryKey: chatQueryKeys.conversations() });
  };

  const addFriend = useMutation({
    async mutationFn() {
      const userId = AuthStore.getState().user?.id;
      if (!userId || !peerUserId) throw new Error('A friendship needs two people.');
      return createPrincipalFriendshipRequest({
        requester: { kind: 'user', id: userId },
        target: { kind: 'user', id: peerUserId },
      });
    },
    onSuccess: ({ friendship }) => noteStatus(friendship ? 'friend' : 'outgoing_pending'),
  });

  const deleteFriend = useMutation({
    async mutationFn() {
      if (!deleteFriendshipId) throw new Error('There is no friendship to end.');
      await removePrincipalFriendship(deleteFriendshipId);
    },
    onSuccess() {
      noteStatus('none');
      void client.invalidateQueries({ queryKey: relationshipQueryKeys.friends() });
    },
  });

  return { addFriend, deleteFriend };
}
