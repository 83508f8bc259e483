import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import type { AvatarVariants } from '#core/media/types.ts';
import { resolveMedia } from '#core/media/urls.ts';
import type { CurrentUser } from '#core/session/types.ts';
import type { VerificationCodeSent } from './auth.ts';

export interface AccountSecurity {
  phone?: { masked?: string | null };
  email?: { masked?: string | null };
  wechat?: { bound?: boolean };
  password?: { hasPassword?: boolean };
}

export interface PublicUserProfile {
  id: string;
  nickname?: string;
  userHandle?: string;
  avatarUrl?: string | null;
  avatarVariants?: AvatarVariants | null;
  gender?: string;
  isOnline?: boolean;
  lastActiveAt?: string | null;
  profilePersona?: string;
  interestTags?: string[];
  followerCount?: number;
  momentCount?: number;
  creatorAssets?: { createdRoleCount?: number; adoptedRoleCount?: number; fanCount?: number };
  isFollowed?: boolean;
  isSelf?: boolean;
  friendshipStatus?: string;
}

export interface PublicUserAnswer {
  user: PublicUserProfile;
  relation?: { kind: 'user'; status: 'self' | 'friend' | 'stranger' | 'outgoing_pending' | 'incoming_pending' };
}

export interface UserSearchHit {
  id: string;
  nickname?: string;
  userHandle?: string;
  avatarUrl?: string | null;
  avatarVariants?: AvatarVariants | null;
  friendshipStatus?: 'self' | 'friend' | 'outgoing_pending' | 'incoming_pending' | 'none';
}

export const getCurrentUser = async () => resolveMedia(await api.get<CurrentUser>('/users/me'));

export const updateCurrentUser = (changes: Partial<CurrentUser>) => api.patch<CurrentUser>('/users/me', changes);

export const getPublicUserProfile = (userId: string) => api.get<PublicUserAnswer>(apiPath`/users/${userId}/profile`);
export const searchUsers = (q: string) => api.get<{ users: UserSearchHit[] }>('/users/search', { q });
export const getDeskLayout = () => api.get<unknown>('/users/me/desk-layout');
/** @public */
export const getUserAssets = () => api.get<unknown>('/users/me/assets');

export const getAccountSecurity = () => api.get<AccountSecurity>('/account/security');

export const sendBindPhoneCode = (phone: string) =>
  api.post<VerificationCodeSent>('/account/bind-phone/send-code', { phone });
export const confirmBindPhone = (fields: { phone: string; verificationCode: string }) =>
  api.post<AccountSecurity>('/account/bind-phone/confirm', fields);

export const sendBindEmailCode = (email: string) =>
  api.post<VerificationCodeSent>('/account/bind-email/send-code', { email });
export const confirmBindEmail = (fields: { email: string; verificationCode: string }) =>
  api.post<AccountSecurity>('/account/bind-email/confirm', fields);

export const setAccountPassword = (fields: { currentPassword?: string; newPassword: string }) =>
  api.post<AccountSecurity>('/account/password/set', fields);
export const sendPasswordResetCode = () => api.post<VerificationCodeSent>('/account/password/reset/send-code', {});
export const confirmPasswordReset = (fields: { verificationCode: string; newPassword: string }) =>
  api.post<AccountSecurity>('/account/password/reset/confirm', fields);

export const getWechatBindAuthorizeUrl = () => api.get<{ authorizeUrl: string }>('/account/wechat/bind-authorize-url');
export const bindWechatCallback = (fields: { code: string; state: string }) =>
  api.post<void>('/account/wechat/bind-callback', fields);
