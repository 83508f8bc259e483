import { refuse } from '../server/refusal.ts';
import { collection } from '../server/store.ts';
import { type User, users } from '../server/users.ts';

/** Where invite codes are handed out. */
export interface InviteChannel {
  id: string;
  name: string;
  color: string | null;
}

/** Who has used it stands with the users, as `usedInviteCode`. */
export interface InviteCode {
  id: string;
  code: string;
  channelId: string | null;
  status: 'active' | 'used' | 'expired' | 'revoked';
  maxUses: number;
  remark: string | null;
  createdBy: string;
  createdAt: string;
}

export const inviteChannels = collection<InviteChannel>('invite-channels');
export const inviteCodes = collection<InviteCode>('invite-codes');

export const channelOf = (user: User): InviteChannel | undefined =>
  inviteChannels.get(inviteCodes.find(({ code }) => code === user.usedInviteCode)?.channelId);

export const usersOfCode = ({ code }: InviteCode): User[] => users.all().filter((user) => user.usedInviteCode === code);

export const inviteStatusOf = (invite: InviteCode): InviteCode['status'] =>
  invite.status === 'active' && usersOfCode(invite).length >= invite.maxUses ? 'used' : invite.status;

/** What a new account keeps of the code that it came with. Nobody needs a code here, but one that is given must hold. */
export function invitedBy(given: string | undefined): Pick<User, 'usedInviteCode'> {
  if (!given) return {};
  const invite = inviteCodes.find(({ code }) => code === given.toUpperCase());
  if (!invite || inviteStatusOf(invite) !== 'active') return refuse(400, 'INVITE_CODE_INVALID', '邀请码无效或已使用');
  return { usedInviteCode: invite.code };
}
