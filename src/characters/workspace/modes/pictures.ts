import type { ImageGenRequest } from '#core/api/imageGen.ts';
import { uploadFile } from '#core/http/files.ts';
import type { CharacterPictures } from '#core/media/characterDraft.ts';
import type { FocalCrop } from '#core/media/types.ts';
import { uploadAvatarVariants } from '../../pictures/avatarVariants.ts';
import type { ImageChoices } from '../imageChoices.ts';

/** A little above the middle, where a face is. */
export const WORKSPACE_DEFAULT_CROP: FocalCrop = { focalX: 0.5, focalY: 0.38, zoom: 1 };

/** One picture as avatar, cover and chat background. */
export const pictureForAllUses = (url: string): CharacterPictures => ({
  avatarUrl: url,
  avatarVariants: null,
  coverUrl: url,
  coverCrop: WORKSPACE_DEFAULT_CROP,
  backgroundImageUrl: url,
});

export const mainPictureOf = ({ coverUrl, backgroundImageUrl, avatarUrl }: CharacterPictures): string | null =>
  coverUrl ?? backgroundImageUrl ?? avatarUrl;

export async function uploadWorkspaceGalleryImage(file: File): Promise<CharacterPictures> {
  const [{ avatarUrl, avatarVariants }, whole] = await Promise.all([
    uploadAvatarVariants(file),
    uploadFile(file, { preset: 'character', visibility: 'public', groupKind: 'character-image-asset' }),
  ]);
  return { ...pictureForAllUses(whole.url), avatarUrl, avatarVariants };
}

export const canGenerate = ({ appearanceDescription, styleId }: ImageChoices): boolean =>
  Boolean(appearanceDescription.trim() || styleId);

export function toImageGenRequest(choices: ImageChoices): ImageGenRequest {
  const { styleId, imageGender, referenceFileId } = choices;
  const appearance = choices.appearanceDescription.trim();
  return {
    ...(styleId ? { templateId: styleId, description: appearance } : { prompt: appearance }),
    gender: imageGender,
    aspectRatio: '1:1',
    n: 1,
    ...(referenceFileId && { referenceFileIds: [referenceFileId] }),
  };
}
