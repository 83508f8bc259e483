import type { Conversation } from '#core/messages/types.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { GroupAvatar } from '#shell/ui/GroupAvatar.tsx';

/** The picture of a conversation in a list. The name stands beside it. */
export function ConversationAvatar({ conversation }: { conversation: Conversation }) {
  const { type, name, avatar, avatarVariants, groupAvatarMembers, character } = conversation;
  return (
    <span aria-hidden="true" className="flex">
      {type === 'group' ? (
        <GroupAvatar
          src={avatar}
          name={name}
          size="lg"
          members={groupAvatarMembers.map((member) => ({
            src: member.avatarUrl,
            variants: member.avatarVariants,
            name: member.name,
          }))}
        />
      ) : (
        <Avatar src={avatar} variants={character?.avatarVariants ?? avatarVariants} name={name} size="lg" />
      )}
    </span>
  );
}
