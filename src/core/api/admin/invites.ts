import { filledText, text } from '#core/lib/read.ts';
import { amount, listOf, shape } from '#core/lib/shape.ts';

const readInviteCodeUser = shape({ id: text, email: filledText, nickname: filledText, avatarUrl: filledText });
export type InviteCodeUser = ReturnType<typeof readInviteCodeUser>;

export const readInviteCode = shape({
  id: text,
  code: text,
  status: text,
  useCount: amount,
  maxUses: amount,
  remark: filledText,
  channelName: filledText,
  channelColor: filledText,
  usedUsers: listOf(readInviteCodeUser),
  usedBy: filledText,
  usedByEmail: filledText,
  usedByName: filledText,
  usedByAvatar: filledText,
  createdBy: filledText,
  createdByName: filledText,
  createdByEmail: filledText,
  createdAt: text,
});
export type InviteCode = ReturnType<typeof readInviteCode>;

export interface InviteCodeBatch {
  count: number;
  maxUses: number;
  remark?: string;
  channelId?: string;
}

export const readInviteCodeChannel = shape({ id: text, name: text, color: filledText });
export type InviteCodeChannel = ReturnType<typeof readInviteCodeChannel>;
