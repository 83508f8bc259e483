import { useLayoutEffect, useRef } from 'react';
import { clamp } from '#core/lib/clamp.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { FocalCrop } from '#core/media/types.ts';
import { CroppedImage } from '#shell/images/CroppedImage.tsx';
import { moveCut, movePlacement } from './cropMoves.ts';
import { FramedImage } from './CropPreviewFrame.tsx';
import { useCropGestures } from './useCropGestures.ts';
import type { ImageSize } from './useImagePreview.ts';

/** Chooses the part of an image that will be cut out: drag and zoom. */
interface Cut {
  mode: 'cut';
  imageSize: ImageSize;
  aspectRatio: number;
  shape?: 'round' | 'rect';
}

/** Places the focal point of an image that stays whole, shown in a square as `CroppedImage` shows it. No zoom. */
interface Placement {
  mode: 'place';
}

type FocalCropEditorProps = (Cut | Placement) & {
  src: string | null | undefined;
  alt: string;
  crop: FocalCrop;
  /** Called at every step of a gesture. */
  onChange: (crop: FocalCrop) => void;
  className?: string;
  'data-testid'?: string;
};

/** Below this a crop area gets too small for fingers, as it would for a portrait in a banner. */
const MIN_AREA_SHARE = 0.6;

/** So large that the image, not zoomed, fits into the frame whole. */
function areaShareOf({ imageSize, aspectRatio }: Cut): number {
  const ratio = imageSize.width / imageSize.height / aspectRatio;
  return clamp(Math.min(ratio, 1 / ratio), MIN_AREA_SHARE, 1);
}

/** Everything it shows follows from `crop`, in percentages: neither a resize nor a remount can shift the framing. */
export function FocalCropEditor(props: FocalCropEditorProps) {
  const { src, alt, crop, onChange, className } = props;
  const cut = props.mode === 'cut' ? props : undefined;
  const areaShare = cut ? areaShareOf(cut) : 1;

  // Two fingers move before the next render.
  const latest = useRef(crop);
  useLayoutEffect(() => {
    latest.current = crop;
  });
  const gestures = useCropGestures({
    areaShare,
    zoomsByWheel: cut !== undefined,
    onMove(move) {
      const from = latest.current;
      latest.current = cut ? moveCut(cut.imageSize, cut.aspectRatio, from, move) : movePlacement(from, move);
      onChange(latest.current);
    },
  });

  return (
    <div
      {...gestures}
      role="application"
      aria-label="拖动图片或按方向键调整取景"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the arrow keys move the image
      tabIndex={0}
      data-testid={props['data-testid']}
      style={{ aspectRatio: cut?.aspectRatio ?? 1 }}
      className={mergeClassNames(
        'bg-page relative w-full cursor-grab touch-none overflow-hidden rounded-2xl select-none active:cursor-grabbing',
        className,
      )}
    >
      {cut ? (
        <div className="absolute" style={{ inset: `${(1 - areaShare) * 50}%` }}>
          <FramedImage
            imageUrl={src}
            imageAlt={alt}
            crop={crop}
            sourceWidth={cut.imageSize.width}
            sourceHeight={cut.imageSize.height}
            aspectRatio={cut.aspectRatio}
          />
          <CropArea isRound={cut.shape === 'round'} />
        </div>
      ) : (
        <CroppedImage
          src={src}
          alt={alt}
          crop={{ ...crop, zoom: 1 }}
          draggable={false}
          className="pointer-events-none absolute inset-0 size-full object-cover"
        />
      )}
    </div>
  );
}

const CropArea = ({ isRound }: { isRound: boolean }) => (
  <div
    className={mergeClassNames(
      'absolute inset-0 overflow-hidden border-2 border-white shadow-[0_0_0_100vmax] shadow-black/36',
      isRound && 'rounded-full',
    )}
  >
    <div className="absolute inset-x-1/3 inset-y-0 border-x border-white/45" />
    <div className="absolute inset-x-0 inset-y-1/3 border-y border-white/45" />
  </div>
);
