import { nonEmptyText, type Loose, optionalText } from '#core/lib/read.ts';
import { readAvatar } from '#core/media/readAvatar.ts';
import { resolveMedia } from '#core/media/urls.ts';
import type { CurrentUser } from './types.ts';

/** Reads what many screens show of the signed-in user. The other fields pass through, to be read where they are used. */
export function readCurrentUser(raw: Loose): CurrentUser | undefined {
  const id = nonEmptyText(raw.id);
  if (!id) return undefined;
  return resolveMedia({
    ...raw,
    ...readAvatar(raw),
    id,
    nickname: optionalText(raw.nickname),
    userHandle: optionalText(raw.userHandle),
    role: optionalText(raw.role),
    profilePersona: optionalText(raw.profilePersona),
    timezone: optionalText(raw.timezone),
    coverImageUrl: optionalText(raw.coverImageUrl),
  });
}
