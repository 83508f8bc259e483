import type { AdminUserConversation, AdminUserDetailRecord, AdminUserListItem } from '#core/api/admin/users.ts';
import { characters } from '../../../records/characters.ts';
import { agentIdOf, conversations, memberOf, type Conversation } from '../../../records/conversations.ts';
import { messages, shortPreviewOf, senderName } from '../../../records/messages.ts';
import { statusOfTemplate, templates } from '../../../records/templates.ts';
import { tokensUsedBy } from '../../../records/traces.ts';
import { isOnline, lastOnlineAt } from '../../../records/visits.ts';
import { isOnWechat } from '../../../records/wechat.ts';
import { worlds } from '../../../records/worlds.ts';
import { say } from '../../../server/context.ts';
import { sessionsOf } from '../../../server/sessions.ts';
import { accountStatusOf, onboardingStatusOf, users, type User } from '../../../server/users.ts';

const summaryOf = (user: User) => ({
  id: user.id,
  email: user.email ?? null,
  phone: user.phone ?? null,
  nickname: say(user.nickname),
  avatarUrl: user.avatarUrl ?? null,
  role: user.role,
  status: accountStatusOf(user),
  isOnline: isOnline(user.id),
  lastActiveAt: lastOnlineAt(user.id),
});

// Nothing costs anything here, so every quota figure in this file is 0.
export const userListItem = (user: User): Required<AdminUserListItem> => ({
  ...summaryOf(user),
  created_at: user.createdAt,
  totalTokens: tokensUsedBy(user.id),
  grainConsumed: 0,
  grainRecharged: 0,
  wechatActive: isOnWechat(user.id),
});

function conversationOf(user: User, conversation: Conversation): AdminUserConversation {
  const partner = conversation.type === 'private' ? conversation.members.find(({ id }) => id !== user.id) : undefined;
  const last = messages.of(conversation.id).findLast(({ deleted }) => !deleted);
  const world = worlds.get(conversation.worldId);
  return {
    id: conversation.id,
    type: conversation.type,
    isPrimary: conversation.sessionKind === 'main',
    agentId: agentIdOf(conversation) ?? null,
    name: conversation.title ?? (partner ? senderName(partner) : say(conversation.name ?? '')),
    avatarUrl: (partner?.kind === 'user' ? users : characters).get(partner?.id)?.avatarUrl ?? null,
    world: world ? { name: say(world.name) } : null,
    lastMessagePreview: last ? shortPreviewOf(last) : null,
    lastMessageAt: last?.createdAt ?? null,
  };
}

export function userDetail(user: User): AdminUserDetailRecord {
  const owned = characters.all().filter(({ ownerId }) => ownerId === user.id);
  return {
    ...summaryOf(user),
    onboardingStatus: onboardingStatusOf(user),
    sessionCount: sessionsOf(user.id).length,
    inviteCode: user.usedInviteCode ?? null,
    createdAt: user.createdAt,
    grainAccount: { totalBalance: 0 },
    recentGrainTransactions: [],
    characterAgents: owned.map(({ id, name, avatarUrl, statusText }) => ({
      id,
      name: say(name),
      avatarUrl,
      currentStatus: say(statusText ?? '') || null,
      grainBalance: 0,
    })),
    characterTemplates: templates.all().flatMap((template) => {
      const { id, characterId, visibility } = template;
      const character = owned.find((each) => each.id === characterId);
      if (!character) return [];
      return {
        id,
        name: say(character.name),
        avatarUrl: character.avatarUrl,
        visibility,
        status: statusOfTemplate(template),
      };
    }),
    conversations: conversations
      .all()
      .filter((conversation) => memberOf(conversation, user.id))
      .map((conversation) => conversationOf(user, conversation))
      .toSorted((a, b) => (b.lastMessageAt ?? '').localeCompare(a.lastMessageAt ?? '')),
  };
}
