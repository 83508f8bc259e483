import type { FocalCrop } from '#core/media/types.ts';
import { MAX_ZOOM, MIN_ZOOM } from '#shell/images/focalCrop.ts';
import { Slider } from '#shell/ui/Slider.tsx';

interface ZoomSliderProps {
  label: string;
  crop: FocalCrop;
  onChange: (crop: FocalCrop) => void;
}

/** The slider and its value, for a flex row. */
export function ZoomSlider({ label, crop, onChange }: ZoomSliderProps) {
  const shown = `${crop.zoom.toFixed(2)}x`;
  return (
    <>
      <Slider
        label={label}
        value={crop.zoom}
        valueText={shown}
        min={MIN_ZOOM}
        max={MAX_ZOOM}
        step={0.01}
        onValueChange={(zoom) => onChange({ ...crop, zoom })}
        className="min-w-16 flex-1"
      />
      <span className="text-2sm text-muted tabular-nums">{shown}</span>
    </>
  );
}
