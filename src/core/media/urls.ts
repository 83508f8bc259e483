import { nonEmptyText, parseUrl } from '#core/lib/read.ts';
import { getGlobalWindow, runtimeConfig } from '#core/platform/runtime.ts';
import type { AvatarVariants, ImageVariant } from './types.ts';

/** Stored files come as URLs or as paths under /files/ and /uploads/; here they become addresses that work on this page. */

export const filePath = /^(\/api)?\/(files|uploads)\//;
const absoluteReference = /^([a-z][a-z\d+.-]*:|\/\/)/i;
export const loopbackHosts = ['localhost', '127.0.0.1', '::1', '[::1]', '10.0.2.2'];

const isHttp = (protocol: string) => protocol === 'http:' || protocol === 'https:';

function pageOrigin(): string | undefined {
  const location = getGlobalWindow()?.location;
  return location && isHttp(location.protocol) ? location.origin : undefined;
}

const apiBase = parseUrl(runtimeConfig.apiBaseUrl.trim());

/** The address of a file path on the API server, which serves /files/ below its own "/api". */
function rebase(path: string): string | undefined {
  if (!apiBase) return undefined;
  const basePath = apiBase.pathname.replace(/\/$/, '');
  const prefix = path.startsWith('/files/') && basePath.endsWith('/api') ? basePath : '';
  return parseUrl(prefix + path, apiBase.origin)?.href;
}

const pathOf = (url: URL) => url.pathname + url.search + url.hash;

function resolveAbsolute(reference: string): string {
  const url = parseUrl(reference, pageOrigin() ?? apiBase?.origin);
  if (!url || !filePath.test(url.pathname)) return reference;
  if (isHttp(url.protocol)) {
    if (url.origin === apiBase?.origin) return url.href;
    if (!loopbackHosts.includes(url.hostname)) return reference;
  }
  return rebase(pathOf(url)) ?? reference;
}

/** Any reference as an address that this page can load; what cannot be read comes back as it was. */
export function resolveAssetUrl(value: string): string;
export function resolveAssetUrl<T>(value: T): T;
export function resolveAssetUrl(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  const reference = value.trim();
  if (!reference) return '';
  if (absoluteReference.test(reference)) return resolveAbsolute(reference);
  const origin = pageOrigin();
  if (filePath.test(reference) && (runtimeConfig.isNativeShell || !origin)) {
    const rebased = rebase(reference);
    if (rebased) return rebased;
  }
  return parseUrl(reference, origin ?? apiBase?.href)?.href ?? reference;
}

function isFileReference(reference: string): boolean {
  if (!absoluteReference.test(reference)) return filePath.test(reference);
  const url = parseUrl(reference, pageOrigin() ?? apiBase?.origin);
  return url !== undefined && filePath.test(url.pathname);
}

/** A stored file's address; any other text stays as it is. Undefined when there is none. */
export function resolveFileUrl(value: unknown): string | undefined {
  const reference = nonEmptyText(typeof value === 'string' ? value.trim() : value);
  if (!reference) return undefined;
  return isFileReference(reference) ? resolveAssetUrl(reference) : reference;
}

export function resolveImageVariant<T extends ImageVariant | null | undefined>(variant: T): T {
  const url = resolveFileUrl(variant?.url);
  return variant && url && url !== variant.url ? { ...variant, url } : variant;
}

export function resolveAvatarVariants(variants: AvatarVariants): AvatarVariants;
export function resolveAvatarVariants(variants: AvatarVariants | null | undefined): AvatarVariants | null | undefined;
export function resolveAvatarVariants(variants: AvatarVariants | null | undefined): AvatarVariants | null | undefined {
  return (
    variants && {
      tiny: resolveImageVariant(variants.tiny),
      small: resolveImageVariant(variants.small),
      medium: resolveImageVariant(variants.medium),
      original: resolveImageVariant(variants.original),
    }
  );
}

interface WithAvatar {
  avatarUrl?: string | null;
  avatarVariants?: AvatarVariants | null;
}

/** A copy of a user, character, conversation or member whose avatar can be shown on this page. */
export const resolveMedia = <T extends WithAvatar>(record: T) => ({
  ...record,
  avatarUrl: resolveFileUrl(record.avatarUrl) ?? null,
  avatarVariants: resolveAvatarVariants(record.avatarVariants) ?? null,
});

const variantOrder = [
  { upTo: 56, order: ['tiny', 'small', 'medium', 'original'] },
  { upTo: 128, order: ['small', 'medium', 'original', 'tiny'] },
  { upTo: Infinity, order: ['medium', 'original', 'small', 'tiny'] },
] as const;

/** The address of the smallest picture that still looks sharp at this size. */
export function pickAvatarVariantUrl(
  avatarUrl: string | null | undefined,
  variants: AvatarVariants | null | undefined,
  size: number,
): string | undefined {
  const order = variantOrder.find(({ upTo }) => size <= upTo)?.order ?? [];
  const urls = order.map((name) => variants?.[name]?.url);
  return urls.find((url) => url !== undefined && url !== null) ?? avatarUrl ?? undefined;
}
