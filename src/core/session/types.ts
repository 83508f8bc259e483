import type { AvatarVariants } from '#core/media/types.ts';

export interface TokenPair {
  accessToken: string | null;
  refreshToken: string | null;
}

/** The signed-in user as the backend sends it; unknown fields pass through. */
export interface CurrentUser {
  id: string;
  nickname?: string;
  userHandle?: string;
  role?: string;
  avatarUrl?: string | null;
  avatarVariants?: AvatarVariants | null;
  gender?: 'female' | 'male' | 'other' | 'unspecified';
  interestTags?: string[];
  profilePersona?: string;
  defaultStrangerChatPolicy?: 'disabled' | 'limited' | 'full';
  aiAutoFriendRequestEnabled?: boolean;
  timezone?: string | null;
  coverImageUrl?: string | null;
  chatBackgroundFileIdMobile?: string | null;
  chatBackgroundFileIdDesktop?: string | null;
  chatBackgroundUrlMobile?: string | null;
  chatBackgroundUrlDesktop?: string | null;
  chatBackgroundBlurMobile?: boolean;
  chatBackgroundBlurDesktop?: boolean;
}

export interface LoginResult {
  user: CurrentUser;
  accessToken: string;
  refreshToken: string;
}

export interface AccessTokenClaims {
  userId?: string;
  sessionId?: string;
  role?: string;
}

/** What a guest may still do without an account. */
interface GuestCapabilities {
  'chat.send-message': { remaining?: number };
}

export type Identity =
  | { kind: 'none' }
  | { kind: 'user'; userId: string; sessionId: string; role?: string }
  | { kind: 'guest'; guestAccountId: string; nickname: string; capabilities: GuestCapabilities };
