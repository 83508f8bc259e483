import { summarizePrivateConversation } from '#conversations/home/privateConversation.ts';
import type { Conversation } from '#core/messages/types.ts';
import { paths, senderProfilePath } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { DeleteFriendButton } from './DeleteFriendButton.tsx';

interface FriendContactDetailProps {
  conversation: Conversation;
  onDeleted: () => void;
}

/** A friend, and what can be done with them. */
export function FriendContactDetail({ conversation, onDeleted }: FriendContactDetailProps) {
  const { id, name, avatar, avatarVariants, peerUser } = conversation;
  const navigation = useStackNavigation();
  const testId = 'msg-contacts-desktop-real';
  const profileLink = peerUser && navigation.linkTo(senderProfilePath({ kind: 'user', id: peerUser.id }));
  return (
    <article
      data-testid={`${testId}-detail-${id}`}
      className="bg-surface flex flex-col items-center gap-5 rounded-2xl border p-8 text-center"
    >
      <button type="button" disabled={!profileLink} {...profileLink} aria-label={name} className="rounded-full">
        <Avatar src={avatar} variants={avatarVariants} name={name} size="xl" className="size-24" />
      </button>
      <div>
        <button
          type="button"
          disabled={!profileLink}
          {...profileLink}
          className="line-clamp-2 text-2xl font-semibold wrap-anywhere"
        >
          {name}
        </button>
        <p className="text-2sm text-muted mt-1">真人好友</p>
      </div>
      <div className="flex flex-wrap justify-center gap-3">
        <Button data-testid={`${testId}-chat-${id}`} {...navigation.linkTo(paths.privateChat(id))}>
          去聊天
        </Button>
        {profileLink && (
          <Button variant="secondary" data-testid={`${testId}-profile-${id}`} {...profileLink}>
            查看资料
          </Button>
        )}
        <DeleteFriendButton
          friendshipId={summarizePrivateConversation(conversation).deleteFriendshipId}
          onDeleted={onDeleted}
          testIdPrefix={testId}
          testIdSuffix={id}
        />
      </div>
    </article>
  );
}
