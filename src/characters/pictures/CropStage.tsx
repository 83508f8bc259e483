import type { ReactNode } from 'react';
import type { FocalCrop } from '#core/media/types.ts';
import { FocalCropEditor } from './FocalCropEditor.tsx';
import type { ImagePreview } from './useImagePreview.ts';

interface CropStageProps {
  preview: ImagePreview | undefined;
  /** Stands in the frame while there is no preview. */
  placeholder: ReactNode;
  aspectRatio: number;
  shape: 'round' | 'rect';
  crop: FocalCrop;
  onChange: (crop: FocalCrop) => void;
}

/** The editor inside a dialog, low enough to leave the zoom and the buttons in view. */
export function CropStage({ preview, placeholder, ...editor }: CropStageProps) {
  const { aspectRatio } = editor;
  return (
    <div className="mx-auto w-full" style={{ maxWidth: `calc(min(48dvh, 520px) * ${aspectRatio})` }}>
      {preview ? (
        <FocalCropEditor {...editor} mode="cut" src={preview.url} alt={preview.file.name} imageSize={preview.size} />
      ) : (
        <p style={{ aspectRatio }} className="bg-raised text-2sm text-muted grid place-items-center rounded-2xl">
          {placeholder}
        </p>
      )}
    </div>
  );
}
