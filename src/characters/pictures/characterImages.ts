import { uploadFile } from '#core/http/files.ts';
import type { AvatarVariants, FocalCrop } from '#core/media/types.ts';
import { DEFAULT_FOCAL_CROP } from '#shell/images/focalCrop.ts';
import { renderCroppedImage } from '#shell/images/renderCroppedImage.ts';
import { uploadAvatarVariants } from './avatarVariants.ts';
import type { CropResult } from './cropKinds.ts';

export const CHARACTER_IMAGE_ASPECTS = { avatar: 1, cover: 16 / 6, background: 9 / 16 };

export type ImageSlotKey = keyof typeof CHARACTER_IMAGE_ASPECTS;
export type ImageSlots = Record<ImageSlotKey, CropResult>;

export interface CharacterImages {
  avatarUrl: string;
  avatarVariants: AvatarVariants;
  coverUrl: string;
  coverCrop: FocalCrop;
  backgroundImageUrl: string;
}

const outputs = {
  avatar: { outputWidth: 1024, outputHeight: 1024, quality: 0.92 },
  cover: { outputWidth: 1600, outputHeight: 600, quality: 0.92 },
  background: { outputWidth: 1080, outputHeight: 1920, quality: 0.9 },
};

/** Cuts and uploads the three images of a character, one after the other. */
export async function uploadCharacterImages(slots: ImageSlots): Promise<CharacterImages> {
  const cut = (key: ImageSlotKey) =>
    renderCroppedImage({
      ...slots[key],
      ...outputs[key],
      aspectRatio: CHARACTER_IMAGE_ASPECTS[key],
      fileNameSuffix: `-${key}`,
    });

  const { avatarUrl, avatarVariants } = await uploadAvatarVariants(await cut('avatar'));
  const cover = await uploadFile(await cut('cover'), { groupKind: 'character-cover' });
  const background = await uploadFile(await cut('background'), { groupKind: 'character-background' });
  return {
    avatarUrl,
    avatarVariants,
    coverUrl: cover.url,
    // The cover is cut already: with its framing, every display would crop it a second time.
    coverCrop: DEFAULT_FOCAL_CROP,
    backgroundImageUrl: background.url,
  };
}
