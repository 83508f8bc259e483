import type { AvatarVariants } from '#core/media/types.ts';
import type { CurrentUser } from '#core/session/types.ts';
import { say, type Text } from '../server/context.ts';
import { collection } from '../server/store.ts';

export type Role = 'USER' | 'ADMIN' | 'SUPER_ADMIN';

/** What the client does with a user who hasn't answered the questionnaire; `stage` tells how far they are. */
export interface Gate {
  action: 'allow_pass' | 'soft_remind' | 'force_form' | 'pick_character';
  stage: 'form' | 'pick' | 'completed';
}

export interface User extends Omit<CurrentUser, 'nickname' | 'profilePersona' | 'role'> {
  role: Role;
  nickname: Text;
  profilePersona?: Text;
  email?: string;
  phone?: string;
  passwordHash?: string;
  /** The WeChat account that signs in to this one. */
  wechatId?: string;
  gate: Gate;
  /** The user has put off the questionnaire until then. */
  remindAfter?: number;
  createdAt: string;
  /** The password still is the one from the settings. */
  demo?: boolean;
}

export const users = collection<User>('users');

export const avatarOf = (url: string): { avatarUrl: string; avatarVariants: AvatarVariants } => ({
  avatarUrl: url,
  avatarVariants: {
    tiny: { url, width: 56, height: 56 },
    small: { url, width: 128, height: 128 },
    medium: { url, width: 512, height: 512 },
  },
});

/** What others may know of a user. */
export const publicUser = (user: User) => ({
  id: user.id,
  nickname: say(user.nickname),
  userHandle: user.userHandle,
  avatarUrl: user.avatarUrl ?? null,
  avatarVariants: user.avatarVariants ?? null,
});

/** A user's own record, without what only the service needs. */
export function ownUser(user: User): CurrentUser {
  const { email, phone, passwordHash, wechatId, gate, remindAfter, demo, ...open } = user;
  return { ...open, nickname: say(user.nickname), profilePersona: say(user.profilePersona ?? '') };
}
