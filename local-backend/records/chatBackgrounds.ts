import { changeMember, conversations } from './conversations.ts';

/** Takes away the pictures that a user has set for single chats in one layout. One that other people see too stays. */
export function clearSingleBackgrounds(userId: string, field: 'backgroundUrlMobile' | 'backgroundUrlDesktop'): void {
  for (const conversation of conversations.all()) {
    const member = conversation.members.find(({ id }) => id === userId);
    if (!member) continue;
    if (member.background?.[field])
      changeMember(conversation, userId, { background: { ...member.background, [field]: null } });
    const isOnlyUser = conversation.members.every(({ id, kind }) => id === userId || kind !== 'user');
    if (isOnlyUser && conversation.background?.[field])
      conversations.patch(conversation.id, { background: { ...conversation.background, [field]: null } });
  }
}
