import { collection } from '../server/store.ts';
import type { User } from './users.ts';

/** Where invite codes are handed out. */
export interface InviteChannel {
  id: string;
  name: string;
  color: string;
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
