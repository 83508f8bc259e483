import { redraw } from '#core/media/prepareImage.ts';
import type { FocalCrop } from '#core/media/types.ts';
import { focalCropToRect } from './focalCrop.ts';

interface CropOptions {
  file: File;
  crop: FocalCrop;
  aspectRatio: number;
  outputWidth: number;
  outputHeight: number;
  quality: number;
  /** Put behind the file's name, before its ending. */
  fileNameSuffix: string;
}

/** The part of a picture that its crop shows, in the given size. */
export function renderCroppedImage(options: CropOptions): Promise<File> {
  const { file, crop, aspectRatio, outputWidth, outputHeight, ...encoding } = options;
  const cut = (picture: HTMLImageElement) => {
    const { x, y, width, height } = focalCropToRect(picture.naturalWidth, picture.naturalHeight, aspectRatio, crop);
    const canvas = Object.assign(document.createElement('canvas'), { width: outputWidth, height: outputHeight });
    const context = canvas.getContext('2d');
    if (!context) return undefined;
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, x, y, width, height, 0, 0, outputWidth, outputHeight);
    return canvas;
  };
  return redraw(file, cut, encoding);
}
