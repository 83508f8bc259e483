import type { FocalCrop } from '#core/media/types.ts';
import { focalCropToCssBox } from '#shell/images/focalCrop.ts';

interface FramedImageProps {
  imageUrl: string | null | undefined;
  imageAlt: string;
  crop: FocalCrop;
  sourceWidth: number;
  sourceHeight: number;
  /** Of the positioned element around it. */
  aspectRatio: number;
}

/** The whole image, laid so that its crop fills the element around it. */
export const FramedImage = ({ imageUrl, imageAlt, crop, sourceWidth, sourceHeight, aspectRatio }: FramedImageProps) => (
  <img
    src={imageUrl ?? undefined}
    alt={imageAlt}
    draggable={false}
    style={focalCropToCssBox(sourceWidth, sourceHeight, aspectRatio, crop)}
    className="pointer-events-none absolute max-w-none select-none"
  />
);

/** How a crop will look in a frame of this shape. */
export const CropPreviewFrame = ({ showCircleMask, ...image }: FramedImageProps & { showCircleMask?: boolean }) => (
  <div style={{ aspectRatio: image.aspectRatio }} className="bg-raised relative overflow-hidden rounded-lg">
    <FramedImage {...image} />
    {showCircleMask ? (
      <div className="absolute inset-1 rounded-full border border-white shadow-[0_0_0_100vmax] shadow-black/34" />
    ) : (
      <div className="absolute inset-0 rounded-[inherit] ring-1 ring-black/10 ring-inset" />
    )}
  </div>
);
