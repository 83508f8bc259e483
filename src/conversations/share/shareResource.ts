/** One thing of the service as it is shared with others. */
export interface ShareResource {
  type: 'character' | 'user_friend_card' | 'invite_code';
  id: string;
  title: string;
  description?: string;
  /** The absolute link that leads to it. */
  url: string;
  thumbUrl?: string | null;
  qrFilename?: string;
  /** What the QR code says, if not the link. */
  qrValue?: string;
}

/** A path of this application as a link that works elsewhere; a whole link stays as it is. */
export const toAbsoluteUrl = (path: string): string => {
  const base = typeof window === 'undefined' ? undefined : window.location.origin;
  return base && !/^https?:\/\//i.test(path) ? new URL(path, base).href : path;
};
