import { useMutation } from '@tanstack/react-query';
import { removePrincipalFriendship } from '#core/api/friends.ts';
import { logger } from '#core/platform/logger.ts';
import { characterQueryKeys, chatQueryKeys, relationshipQueryKeys } from '#core/query/keys.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { Button } from '#shell/ui/Button.tsx';

interface DeleteFriendButtonProps {
  friendshipId?: string;
  /** Its page says whether it is a friend, too. */
  characterId?: string;
  onDeleted: () => void;
  /** The id of the contact follows, as "-delete-…", "-delete-confirm-…" and "-delete-cancel-…". */
  testIdPrefix: string;
  testIdSuffix: string;
}

/** Ends a friendship, after a question. What was said stays. */
export function DeleteFriendButton(props: DeleteFriendButtonProps) {
  const { friendshipId, characterId, onDeleted, testIdPrefix, testIdSuffix } = props;
  const { mutateAsync, isPending } = useMutation({
    async mutationFn() {
      if (!friendshipId) throw new Error('FRIENDSHIP_NOT_FOUND');
      await removePrincipalFriendship(friendshipId);
    },
    onError: (error) => logger.warn(`[Chat] deleteFriend failed (${characterId ? 'character' : 'real'})`, error),
    onSuccess(_answer, _nothing, _before, { client }) {
      onDeleted();
      const stale = [chatQueryKeys.conversations(), relationshipQueryKeys.friends()];
      if (characterId) stale.push(characterQueryKeys.detail(characterId));
      for (const queryKey of stale) void client.invalidateQueries({ queryKey });
    },
  });
  return (
    <ConfirmAction
      title="确认删除好友？"
      description="删除后，对方会从通讯录移除，但你们已有的聊天记录会继续保留在消息列表。"
      confirmLabel={isPending ? '删除中...' : '删除好友'}
      cancelLabel="取消"
      confirmVariant="destructive"
      confirmTestId={`${testIdPrefix}-delete-confirm-${testIdSuffix}`}
      cancelTestId={`${testIdPrefix}-delete-cancel-${testIdSuffix}`}
      onConfirm={() => mutateAsync()}
    >
      {(ask) => (
        <Button
          variant="ghost"
          data-testid={`${testIdPrefix}-delete-${testIdSuffix}`}
          onClick={ask}
          className="text-destructive hover:bg-destructive-soft hover:text-destructive"
        >
          删除好友
        </Button>
      )}
    </ConfirmAction>
  );
}
