import type { ComponentProps } from 'react';
import type { FocalCrop } from '#core/media/types.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { normalizeFocalCrop } from './focalCrop.ts';

interface CroppedImageProps extends ComponentProps<typeof CachedImage> {
  crop?: Partial<FocalCrop> | null;
}

/** A cover as it was framed. The class makes it fill its frame and cover it; the frame cuts off the rest. */
export function CroppedImage({ crop, style, ...props }: CroppedImageProps) {
  const { focalX, focalY, zoom } = normalizeFocalCrop(crop);
  const focus = `${focalX * 100}% ${focalY * 100}%`;
  return (
    <CachedImage
      {...props}
      style={{ objectPosition: focus, transformOrigin: focus, transform: `scale(${zoom})`, ...style }}
    />
  );
}
