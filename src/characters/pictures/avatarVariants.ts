import { type UploadedFile, uploadFile } from '#core/http/files.ts';
import { createGroupKey } from '#core/http/groupKey.ts';
import { AVATAR_SIZES, makeAvatarVariantFiles } from '#core/media/prepareImage.ts';

type Variant = keyof typeof AVATAR_SIZES;

function toAvatarVariants(uploads: Record<Variant, UploadedFile>) {
  const entry = (variant: Variant) => {
    const size = AVATAR_SIZES[variant];
    return { url: uploads[variant].url, width: size, height: size };
  };
  return { tiny: entry('tiny'), small: entry('small'), medium: entry('medium') };
}

/** Stores an image in the three sizes of an avatar, as one group. */
export async function uploadAvatarVariants(image: File) {
  const files = await makeAvatarVariantFiles(image);
  const groupTitle = image.name.replace(/\.[^.]*$/, '') || 'avatar';
  const group = { groupKey: createGroupKey(), groupTitle, groupKind: 'avatar' };
  const upload = (variant: Variant) => uploadFile(files[variant], { ...group, variant });
  const [tiny, small, medium] = await Promise.all([upload('tiny'), upload('small'), upload('medium')]);
  return {
    avatarUrl: medium.url,
    avatarVariants: toAvatarVariants({ tiny, small, medium }),
    fileIds: { tinyFileId: tiny.id, smallFileId: small.id, mediumFileId: medium.id },
  };
}
