import { clamp } from '#core/lib/clamp.ts';
import type { FocalCrop } from '#core/media/types.ts';

export const DEFAULT_FOCAL_CROP: FocalCrop = { focalX: 0.5, focalY: 0.5, zoom: 1 };

export const MIN_ZOOM = 1;
export const MAX_ZOOM = 3;

export interface CropRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export function normalizeFocalCrop(crop?: Partial<FocalCrop> | null): FocalCrop {
  const { focalX, focalY, zoom } = { ...DEFAULT_FOCAL_CROP, ...crop };
  return { focalX: clamp(focalX, 0, 1), focalY: clamp(focalY, 0, 1), zoom: clamp(zoom, MIN_ZOOM, MAX_ZOOM) };
}

/** The size of the largest box of this shape inside a picture. */
function fitBox(imageWidth: number, imageHeight: number, aspectRatio: number) {
  const ratio = Math.max(0.01, aspectRatio);
  const width = imageWidth / imageHeight > ratio ? imageHeight * ratio : imageWidth;
  return { width, height: width / ratio };
}

/** What a crop shows in a frame of this shape, in pixels of the picture. */
export function focalCropToRect(
  imageWidth: number,
  imageHeight: number,
  aspectRatio: number,
  crop?: Partial<FocalCrop> | null,
): CropRect {
  const { focalX, focalY, zoom } = normalizeFocalCrop(crop);
  const box = fitBox(imageWidth, imageHeight, aspectRatio);
  const [width, height] = [box.width / zoom, box.height / zoom];
  return {
    x: clamp(focalX * imageWidth - width / 2, 0, Math.max(0, imageWidth - width)),
    y: clamp(focalY * imageHeight - height / 2, 0, Math.max(0, imageHeight - height)),
    width,
    height,
  };
}

/** The crop that shows this part of a picture; the width decides how near it is. */
export const rectToFocalCrop = (
  imageWidth: number,
  imageHeight: number,
  aspectRatio: number,
  { x, y, width, height }: CropRect,
): FocalCrop =>
  normalizeFocalCrop({
    focalX: (x + width / 2) / imageWidth,
    focalY: (y + height / 2) / imageHeight,
    zoom: fitBox(imageWidth, imageHeight, aspectRatio).width / Math.max(1, width),
  });

/** Where the whole picture lies, so that its crop fills a frame of this shape. */
export function focalCropToCssBox(
  imageWidth: number,
  imageHeight: number,
  aspectRatio: number,
  crop?: Partial<FocalCrop> | null,
) {
  const { x, y, width, height } = focalCropToRect(imageWidth, imageHeight, aspectRatio, crop);
  const percent = (part: number, whole: number) => `${(part / whole) * 100}%`;
  return {
    width: percent(imageWidth, width),
    height: percent(imageHeight, height),
    left: percent(-x, width),
    top: percent(-y, height),
  };
}
