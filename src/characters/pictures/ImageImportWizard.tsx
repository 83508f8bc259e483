import { Check } from 'lucide-react';
import { useState } from 'react';
import { CenterModal } from '#shell/overlays/CenterModal.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import type { CropResult } from './cropKinds.ts';
import { ImageCropDialog } from './ImageCropDialog.tsx';
import { PickImageButton } from './PickImageButton.tsx';
import { useImagePicker } from './useImagePicker.tsx';

export type ImportTarget = 'avatar' | 'background';
export type ImportResults = Partial<Record<ImportTarget, CropResult>>;

const IMPORT_TARGET_COPY = {
  avatar: { label: '设为头像', description: '裁剪为 1:1 圆形头像。' },
  background: { label: '设为壁纸', description: '裁剪为横幅背景，用于角色主页等。' },
};
const ALL_TARGETS: readonly ImportTarget[] = ['avatar', 'background'];

interface ImageImportWizardProps {
  isOpen: boolean;
  onClose: () => void;
  file: File | null | undefined;
  targets?: readonly ImportTarget[];
  title?: string;
  subtitle?: string;
  /** Uploads the results and reports its own failure. If it throws, the last step stays open. */
  onComplete: (results: ImportResults) => unknown;
  /** Lets the user pick the image here; the caller passes it back as `file`. @reserved */
  onPickFile?: (file: File) => void;
}

interface Progress {
  skipped: readonly ImportTarget[];
  step: 'select' | `crop-${ImportTarget}`;
  results: ImportResults;
  isFinishing: boolean;
}

const START: Progress = { skipped: [], step: 'select', results: {}, isFinishing: false };

/** One image, a choice of what it is for, then a crop for each. */
export function ImageImportWizard(props: ImageImportWizardProps) {
  const { isOpen, onClose, file, targets = ALL_TARGETS, onComplete } = props;
  const [progress, setProgress] = useState(START);
  if (!isOpen && progress !== START) setProgress(START);
  const update = (changes: Partial<Progress>) => setProgress((now) => ({ ...now, ...changes }));

  const { skipped, step, isFinishing } = progress;
  const chosen = targets.filter((target) => !skipped.includes(target));
  const toggle = (target: ImportTarget) =>
    update({ skipped: skipped.includes(target) ? skipped.filter((each) => each !== target) : [...skipped, target] });

  const cropStep = (target: ImportTarget) => {
    const isCurrent = isOpen && step === `crop-${target}`;
    const isLast = target === 'background' || !chosen.includes('background');
    return {
      isOpen: isCurrent,
      file: isCurrent ? file : null,
      closeOnConfirm: isLast,
      onClose,
      async onConfirm(result: CropResult) {
        const results = { ...progress.results, [target]: result };
        if (!isLast) return update({ results, step: 'crop-background' });
        update({ isFinishing: true });
        try {
          await onComplete(results);
        } finally {
          update({ isFinishing: false });
        }
      },
    };
  };

  return (
    <>
      <CenterModal isOpen={isOpen && step === 'select'} onClose={onClose} className="w-full max-w-96 p-5 md:p-6">
        <TargetChoice
          {...props}
          targets={targets}
          chosen={chosen}
          onToggle={toggle}
          onStart={() => update({ step: chosen.includes('avatar') ? 'crop-avatar' : 'crop-background' })}
        />
      </CenterModal>
      <ImageCropDialog
        {...cropStep('avatar')}
        kind="avatar"
        title="裁剪头像"
        confirmLabel={chosen.includes('background') ? '下一步：壁纸' : '完成'}
      />
      <ImageCropDialog
        {...cropStep('background')}
        kind="cover"
        title="裁剪壁纸"
        confirmLabel={isFinishing ? '上传中…' : '完成'}
      />
    </>
  );
}

interface TargetChoiceProps extends ImageImportWizardProps {
  targets: readonly ImportTarget[];
  chosen: readonly ImportTarget[];
  onToggle: (target: ImportTarget) => void;
  onStart: () => void;
}

function TargetChoice({ file, targets, chosen, onPickFile, onToggle, onStart, onClose, ...texts }: TargetChoiceProps) {
  const { title = '导入图片', subtitle = '一张图同时设置头像和壁纸，后续会分别裁剪。' } = texts;
  const [isRefused, setIsRefused] = useState(false);
  const picker = useImagePicker({ onPick: (image) => onPickFile?.(image), onRefuse: () => setIsRefused(true) });
  return (
    <div className="flex flex-col gap-5">
      <OverlayHeader title={title} description={subtitle} />
      {!file && onPickFile && (
        <>
          <PickImageButton data-testid="shared-import-pick-file" picker={picker} label="选择图片" />
          {picker.input}
          {isRefused && <FormError>请选择图片文件</FormError>}
        </>
      )}
      <div className="divide-y overflow-hidden rounded-2xl border">
        {targets.map((target) => (
          <label key={target} className="hover:bg-raised/60 flex cursor-pointer items-center gap-3 px-4 py-3">
            <span className="text-md flex-1">
              {IMPORT_TARGET_COPY[target].label}
              <span className="text-muted block text-xs">{IMPORT_TARGET_COPY[target].description}</span>
            </span>
            <span className="grid place-items-center *:[grid-area:1/1]">
              <input
                type="checkbox"
                data-testid={`shared-import-target-${target}`}
                checked={chosen.includes(target)}
                onChange={() => onToggle(target)}
                className="peer border-faint checked:border-accent checked:bg-accent size-5.5 appearance-none rounded-full border"
              />
              <Check size={14} className="text-on-accent pointer-events-none invisible peer-checked:visible" />
            </span>
          </label>
        ))}
      </div>
      <div className="grid grid-cols-2 gap-3">
        <Button variant="secondary" data-testid="shared-import-cancel" onClick={onClose}>
          取消
        </Button>
        <Button data-testid="shared-import-start" disabled={!file || chosen.length === 0} onClick={onStart}>
          开始裁剪
        </Button>
      </div>
    </div>
  );
}
