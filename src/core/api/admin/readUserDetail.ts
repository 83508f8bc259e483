import { nonEmptyText, hasTexts, type Loose, number, oneOf, readList, readOne, text } from '#core/lib/read.ts';
import type { AdminUserDetailRecord } from './users.ts';

/** Reads the items of a list that have an id. */
const readItems = <Fields>(list: unknown, read: (raw: Loose) => Fields) =>
  readList(list, (raw) => (hasTexts(raw, 'id') ? { id: raw.id, ...read(raw) } : undefined));

const readNameAndAvatar = (raw: Loose) => ({ name: text(raw.name), avatarUrl: nonEmptyText(raw.avatarUrl) });

export function readAdminUserDetail(raw: Loose): AdminUserDetailRecord | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    id: raw.id,
    email: nonEmptyText(raw.email),
    phone: nonEmptyText(raw.phone),
    nickname: nonEmptyText(raw.nickname),
    avatarUrl: nonEmptyText(raw.avatarUrl),
    role: oneOf(['ADMIN', 'SUPER_ADMIN'], raw.role, 'USER' as const),
    status: text(raw.status),
    isOnline: raw.isOnline === true,
    onboardingStatus: text(raw.onboardingStatus),
    sessionCount: number(raw.sessionCount, 0),
    inviteCode: nonEmptyText(raw.inviteCode),
    lastActiveAt: nonEmptyText(raw.lastActiveAt),
    createdAt: nonEmptyText(raw.createdAt),
    grainAccount: readOne(raw.grainAccount, ({ totalBalance }) => ({ totalBalance: number(totalBalance, 0) })),
    characterAgents: readItems(raw.characterAgents, (agent) => ({
      ...readNameAndAvatar(agent),
      currentStatus: nonEmptyText(agent.currentStatus),
      grainBalance: number(agent.grainBalance, 0),
    })),
    characterTemplates: readItems(raw.characterTemplates, (template) => ({
      ...readNameAndAvatar(template),
      visibility: text(template.visibility),
      status: text(template.status),
    })),
    conversations: readItems(raw.conversations, (conversation) => ({
      ...readNameAndAvatar(conversation),
      type: text(conversation.type),
      isPrimary: conversation.isPrimary === true,
      agentId: nonEmptyText(conversation.agentId),
      world: readOne(conversation.world, ({ name }) => ({ name: text(name) })),
      lastMessagePreview: nonEmptyText(conversation.lastMessagePreview),
      lastMessageAt: nonEmptyText(conversation.lastMessageAt),
    })),
    recentGrainTransactions: readItems(raw.recentGrainTransactions, ({ reason, createdAt, delta }) => ({
      reason: text(reason),
      createdAt: text(createdAt),
      delta: number(delta, 0),
    })),
  };
}
