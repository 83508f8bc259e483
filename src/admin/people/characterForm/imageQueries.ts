import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { uploadAvatarVariants } from '#characters/pictures/avatarVariants.ts';
import { uploadFile } from '#core/http/files.ts';

export interface PickedImage {
  kind: 'avatar' | 'cover';
  file: File;
}

/** Returns the field of the character that holds the image's URL. */
export const useUploadCharacterImage = adminMutation({
  async send({ kind, file }: PickedImage): Promise<{ avatarUrl?: string; coverUrl?: string }> {
    if (kind === 'avatar') return { avatarUrl: (await uploadAvatarVariants(file)).avatarUrl };
    return { coverUrl: (await uploadFile(file, { visibility: 'public' })).url };
  },
});
