import { parseUrl } from '#core/lib/read.ts';
import type { AvatarVariants } from '#core/media/types.ts';

/** What a picture is, whichever host or signature its address names today. */
function keyPath(url: string | null | undefined): string | null {
  if (!url) return null;
  const parsed = parseUrl(url, window.location.origin);
  if (!parsed) return url;
  if (parsed.pathname.startsWith('/api/files/')) {
    parsed.searchParams.delete('expires');
    parsed.searchParams.delete('signature');
  }
  return parsed.pathname + parsed.search;
}

export function imageCacheKey(url: string | null | undefined, prefix = 'image'): string | null {
  const path = keyPath(url);
  return path && `${prefix}:${path}`;
}

export function avatarCacheKey(
  src: string | null | undefined,
  variants: AvatarVariants | null | undefined,
): string | null {
  const { tiny, small, medium, original } = variants ?? {};
  const paths = [tiny?.url, small?.url, medium?.url, original?.url, src].map(keyPath).filter(Boolean);
  return paths.length ? `avatar:${paths.join('|')}` : null;
}

export const fileCacheKey = (fileId: string | null | undefined): string | null => (fileId ? `file:${fileId}` : null);
