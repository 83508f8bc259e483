import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, listOf, shape } from '#core/lib/shape.ts';

const readInviteCodeUser = shape({ id: text, email: nonEmptyText, nickname: nonEmptyText, avatarUrl: nonEmptyText });
export type InviteCodeUser = ReturnType<typeof readInviteCodeUser>;

export const readInviteCode = shape({
  id: text,
  code: text,
  status: text,
  useCount: numberOrZero,
  maxUses: numberOrZero,
  remark: nonEmptyText,
  channelName: nonEmptyText,
  channelColor: nonEmptyText,
  usedUsers: listOf(readInviteCodeUser),
  usedBy: nonEmptyText,
  usedByEmail: nonEmptyText,
  usedByName: nonEmptyText,
  usedByAvatar: nonEmptyText,
  createdBy: nonEmptyText,
  createdByName: nonEmptyText,
  createdByEmail: nonEmptyText,
  createdAt: text,
});
export type InviteCode = ReturnType<typeof readInviteCode>;

export interface InviteCodeBatch {
  count: number;
  maxUses: number;
  remark?: string;
  channelId?: string;
}

export const readInviteCodeChannel = shape({ id: text, name: text, color: nonEmptyText });
export type InviteCodeChannel = ReturnType<typeof readInviteCodeChannel>;
