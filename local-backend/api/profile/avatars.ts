import * as v from 'valibot';
import { pictureUrl } from '../../records/files.ts';
import { avatarOf, type User } from '../../server/users.ts';

/** One uploaded file, or one for each size. */
export const AvatarFields = v.union(
  [
    v.object({ variants: v.object({ tinyFileId: v.string(), smallFileId: v.string(), mediumFileId: v.string() }) }),
    v.object({ fileId: v.nullable(v.string()) }),
  ],
  'An avatar needs a fileId, or variants with a file for each size.',
);

export function avatarFrom(user: User, fields: v.InferOutput<typeof AvatarFields>): ReturnType<typeof avatarOf> {
  const urlOf = (fileId: string | null) => pictureUrl(user, fileId) ?? '';
  if ('fileId' in fields) return avatarOf(urlOf(fields.fileId));
  const { tinyFileId, smallFileId, mediumFileId } = fields.variants;
  const { avatarUrl, avatarVariants } = avatarOf(urlOf(mediumFileId));
  return {
    avatarUrl,
    avatarVariants: {
      ...avatarVariants,
      tiny: { url: urlOf(tinyFileId), width: 56, height: 56 },
      small: { url: urlOf(smallFileId), width: 128, height: 128 },
    },
  };
}
