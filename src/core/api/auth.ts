import { api } from '#core/http/request.ts';
import { resolveMedia } from '#core/media/urls.ts';
import type { LoginResult } from '#core/session/types.ts';

export type LoginIdentifier = { email: string } | { phone: string };

export interface AuthCapabilities {
  login?: { wechat?: boolean; mobileOneTap?: boolean };
  register?: { emailVerificationRequired?: boolean; phoneVerificationRequired?: boolean };
  providers?: { mobileOneTap?: { provider?: string } };
}

export interface VerificationCodeSent {
  cooldownSeconds?: number;
  /** Test environments send no message; the code stands here. */
  debugCode?: string;
}

export interface Registration {
  email?: string;
  phone?: string;
  password: string;
  inviteCode: string;
  verificationCode?: string;
}

export interface GuestSession {
  token: string;
  guestAccountId: string;
}

const normalizeLoginResult = (result: LoginResult): LoginResult => ({
  ...result,
  user: resolveMedia(result.user),
});

const signIn = async (path: string, body: object) => normalizeLoginResult(await api.post<LoginResult>(path, body));

export const login = (identifier: LoginIdentifier, password: string) =>
  signIn('/auth/login', { ...identifier, password });
export const register = (fields: Registration) => signIn('/auth/register', fields);
export const phoneCodeLogin = (fields: { phone: string; verificationCode: string; inviteCode?: string }) =>
  signIn('/auth/phone-code-login', fields);
export const wechatCallbackLogin = (fields: { code: string; state: string; inviteCode?: string }) =>
  signIn('/auth/wechat/callback', fields);
export const mobileOneTapLogin = (credential: string) => signIn('/auth/mobile-one-tap/login', { credential });

export const getAuthCapabilities = () => api.get<AuthCapabilities>('/auth/capabilities');

const sendVerificationCode = (target: string, purpose: 'register' | 'login') =>
  api.post<VerificationCodeSent>('/auth/verification/send', { target, purpose });
export const sendRegisterVerificationCode = (target: string) => sendVerificationCode(target, 'register');
export const sendLoginVerificationCode = (target: string) => sendVerificationCode(target, 'login');

/** What WeChat's sign-in widget needs. */
export const getWechatAuthorizeUrl = () =>
  api.get<{ appId: string; scope: string; redirectUri: string; state: string }>('/auth/wechat/authorize-url');

export const initGuestFromDraft = (draftToken: string, deviceFingerprint: string, platform: string) =>
  api.post<GuestSession>('/guest/session/init', { draftToken, deviceFingerprint, platform });

/** Moves a guest's chats and characters to the signed-in user. */
export const upgradeGuestSession = (fields: { guestToken: string; deviceFingerprint: string }) =>
  api.post<void>('/guest/session/upgrade', fields);

export const logout = () => api.post<void>('/auth/logout', {});
