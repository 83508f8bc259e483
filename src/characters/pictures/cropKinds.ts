import { optimizeImageForUpload } from '#core/media/prepareImage.ts';
import type { FocalCrop } from '#core/media/types.ts';
import { renderCroppedImage } from '#shell/images/renderCroppedImage.ts';

export type CropKind = keyof typeof CROP_KINDS;

export interface CropResult {
  file: File;
  crop: FocalCrop;
}

const COVER_PREVIEW_FRAMES = [
  { id: 'desktop', label: '桌面端', aspectRatio: 16 / 5 },
  { id: 'mobile', label: '移动端', aspectRatio: 9 / 10 },
  { id: 'card', label: '卡片缩略', aspectRatio: 16 / 9 },
];
const CONTENT_PREVIEW_FRAMES = [{ id: 'feed', label: '帖子卡片', aspectRatio: 4 / 3 }];
const AVATAR_PREVIEW_FRAMES = [{ id: 'avatar', label: '头像效果', aspectRatio: 1 }];

export const CROP_KINDS = {
  avatar: { aspectRatio: 1, previews: AVATAR_PREVIEW_FRAMES, hintEnding: '，确认后会按头像比例裁剪。' },
  cover: { aspectRatio: 16 / 6, previews: COVER_PREVIEW_FRAMES, hintEnding: '。' },
  content: { aspectRatio: 4 / 3, previews: CONTENT_PREVIEW_FRAMES, hintEnding: '，确认后会按帖子图片比例裁剪。' },
};

function outputSize(kind: CropKind, aspectRatio: number) {
  if (kind === 'avatar') return { outputWidth: 1024, outputHeight: 1024 };
  const outputWidth = aspectRatio >= 1 ? 1600 : 1080;
  return { outputWidth, outputHeight: Math.round(outputWidth / aspectRatio) };
}

/** The file to upload. A cover appears in frames of several shapes, so it stays whole unless a ratio is asked for. */
export function renderCropDialogResult(kind: CropKind, { file, crop }: CropResult, explicitRatio?: number) {
  if (kind === 'cover' && explicitRatio === undefined) return optimizeImageForUpload(file, 'content');
  const aspectRatio = explicitRatio ?? CROP_KINDS[kind].aspectRatio;
  const size = outputSize(kind, aspectRatio);
  return renderCroppedImage({ file, crop, aspectRatio, ...size, quality: 0.92, fileNameSuffix: '-cropped' });
}
