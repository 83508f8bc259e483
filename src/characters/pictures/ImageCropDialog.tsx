import { Minus, Plus } from 'lucide-react';
import { useState } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { FocalCrop } from '#core/media/types.ts';
import { logger } from '#core/platform/logger.ts';
import { focalCropToRect, normalizeFocalCrop } from '#shell/images/focalCrop.ts';
import { CenterModal } from '#shell/overlays/CenterModal.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { CROP_KINDS, renderCropDialogResult, type CropKind, type CropResult } from './cropKinds.ts';
import { CropPreviewFrame } from './CropPreviewFrame.tsx';
import { CropStage } from './CropStage.tsx';
import { useDialogWork } from './useDialogWork.ts';
import { useImagePreview, type ImagePreview } from './useImagePreview.ts';
import { ZoomSlider } from './ZoomSlider.tsx';

interface ImageCropDialogProps {
  isOpen: boolean;
  file: File | null | undefined;
  kind: CropKind;
  title: string;
  confirmLabel: string;
  /** "simple" is one narrow column without previews, for touch. */
  mode?: 'default' | 'simple';
  /** In place of the kind's own. */
  aspectRatio?: number;
  initialCrop?: Partial<FocalCrop> | null;
  closeOnConfirm?: boolean;
  onClose: () => void;
  /** The dialog waits for it, and stays open if it fails. Telling the user why is up to the caller. */
  onConfirm: (result: CropResult) => unknown;
}

const ZOOM_STEP = 0.1;
const gestureHints = {
  simple: '单指拖动图片调整取景，双指缩放调整大小',
  default: '直接拖动图片调整取景，滚轮或缩放按钮可放大',
};

/** Frames a picked image and makes the file to upload. */
export function ImageCropDialog(props: ImageCropDialogProps) {
  const { isOpen, file, kind, mode = 'default', closeOnConfirm = true, onClose, onConfirm } = props;
  const image = useImagePreview(file);
  const { preview } = image;
  const aspectRatio = props.aspectRatio ?? CROP_KINDS[kind].aspectRatio;
  const { isBusy, isHeld, close, run } = useDialogWork({ onClose });
  const [crop, setCrop] = useFraming(preview, normalizeFocalCrop(props.initialCrop));

  const confirm = () => {
    if (!preview) return;
    run(async (signal) => {
      const output = await renderCropDialogResult(kind, { file: preview.file, crop }, props.aspectRatio);
      await onConfirm({ file: output, crop });
      if (closeOnConfirm && !signal.aborted) onClose();
    }).catch((error: unknown) => logger.error('Confirming a crop failed', error));
  };

  const hasPreviews = mode === 'default';
  return (
    <CenterModal
      isOpen={isOpen}
      onClose={close}
      className={mergeClassNames(
        'flex max-h-[min(92dvh,980px)] w-full flex-col overflow-hidden',
        hasPreviews ? 'max-w-6xl' : 'max-w-lg',
      )}
    >
      <OverlayHeader
        title={props.title}
        description={gestureHints[mode] + CROP_KINDS[kind].hintEnding}
        closeLabel="关闭裁剪弹窗"
        onClose={close}
        className="p-5 pb-3 md:px-6 md:pt-6"
      />
      <div
        className={mergeClassNames(
          'grid min-h-0 grid-cols-1 gap-6 overflow-y-auto overscroll-contain px-5 py-1 md:px-6',
          hasPreviews && 'md:grid-cols-[minmax(0,2fr)_minmax(320px,1fr)]',
        )}
      >
        <section className="flex flex-col gap-2">
          <h3 className="text-sm font-medium">编辑区域</h3>
          <CropStage
            image={image}
            aspectRatio={aspectRatio}
            shape={kind === 'avatar' ? 'round' : 'rect'}
            crop={crop}
            onChange={setCrop}
          />
          {preview && <ZoomBar crop={crop} onChange={setCrop} />}
        </section>
        {hasPreviews && <Previews kind={kind} preview={preview} crop={crop} editorRatio={aspectRatio} />}
      </div>
      <footer className="grid grid-cols-2 gap-3 p-5 pt-3 md:flex md:justify-end md:px-6 md:pb-6 md:*:min-w-32">
        <Button variant="secondary" disabled={isHeld} onClick={close}>
          取消
        </Button>
        <Button disabled={!preview || isBusy} onClick={confirm}>
          {isBusy && <Spinner />}
          {props.confirmLabel}
        </Button>
      </footer>
    </CenterModal>
  );
}

/** Starts over with each image and each initial crop. */
function useFraming(preview: ImagePreview | undefined, initialCrop: FocalCrop) {
  const start = JSON.stringify([preview?.url, initialCrop]);
  const [edited, setEdited] = useState({ start, crop: initialCrop });
  const setCrop = (crop: FocalCrop) => setEdited({ start, crop });
  return [edited.start === start ? edited.crop : initialCrop, setCrop] as const;
}

function ZoomBar({ crop, onChange }: { crop: FocalCrop; onChange: (crop: FocalCrop) => void }) {
  const zoomBy = (step: number) => onChange(normalizeFocalCrop({ ...crop, zoom: crop.zoom + step }));
  return (
    <div className="flex items-center gap-2">
      <span className="text-2sm text-muted shrink-0">缩放</span>
      <Button variant="ghost" size="icon" aria-label="缩小图片" onClick={() => zoomBy(-ZOOM_STEP)}>
        <Minus size={20} />
      </Button>
      <ZoomSlider label="缩放图片" crop={crop} onChange={onChange} />
      <Button variant="ghost" size="icon" aria-label="放大图片" onClick={() => zoomBy(ZOOM_STEP)}>
        <Plus size={20} />
      </Button>
    </div>
  );
}

interface PreviewsProps {
  kind: CropKind;
  preview: ImagePreview | undefined;
  crop: FocalCrop;
  editorRatio: number;
}

const PREVIEW_MAX_HEIGHT = 160;

function Previews({ kind, preview, crop, editorRatio }: PreviewsProps) {
  const selection = preview && focalCropToRect(preview.size.width, preview.size.height, editorRatio, crop);
  return (
    <section className="flex flex-col gap-2">
      <h3 className="text-sm font-medium">效果预览</h3>
      {preview && (
        <div className="flex flex-wrap items-start gap-3">
          {CROP_KINDS[kind].previews.map(({ id, label, aspectRatio }) => (
            <figure key={id} className="max-w-full" style={{ width: PREVIEW_MAX_HEIGHT * aspectRatio }}>
              <CropPreviewFrame
                imageUrl={preview.url}
                imageAlt={`${label} 预览`}
                crop={crop}
                sourceWidth={preview.size.width}
                sourceHeight={preview.size.height}
                aspectRatio={aspectRatio}
                showCircleMask={kind === 'avatar'}
              />
              <figcaption className="text-muted mt-1 text-xs">{label}</figcaption>
            </figure>
          ))}
        </div>
      )}
      <p className="text-2sm text-muted tabular-nums">
        {selection
          ? `选区：${Math.round(selection.width)} × ${Math.round(selection.height)}`
          : '选择图片后可直接拖拽编辑裁剪区域'}
      </p>
    </section>
  );
}
