import { useState } from 'react';
import { messageOf } from '#core/lib/messageOf.ts';
import type { FocalCrop } from '#core/media/types.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { DEFAULT_FOCAL_CROP } from '#shell/images/focalCrop.ts';
import { CenterModal } from '#shell/overlays/CenterModal.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import {
  CHARACTER_IMAGE_ASPECTS,
  uploadCharacterImages,
  type CharacterImages,
  type ImageSlotKey,
  type ImageSlots,
} from './characterImages.ts';
import type { CropResult } from './cropKinds.ts';
import { CropStage } from './CropStage.tsx';
import { PickImageButton } from './PickImageButton.tsx';
import { useDialogWork } from './useDialogWork.ts';
import { useImagePicker } from './useImagePicker.tsx';
import { useImagePreview } from './useImagePreview.ts';
import { ZoomSlider } from './ZoomSlider.tsx';

const MAX_IMAGE_BYTES = 10 * 1024 * 1024;
const SLOT_KEYS = ['avatar', 'cover', 'background'] as const;

interface CharacterImagePickerProps {
  isOpen: boolean;
  onClose: () => void;
  /** The picker waits for it, and shows its failure. */
  onConfirm: (images: CharacterImages) => unknown;
  onSavingChange?: (isSaving: boolean) => void;
}

/** Avatar, cover and background from one image, each framed in a tab of its own. */
export function CharacterImagePicker({ isOpen, onClose, onConfirm, onSavingChange }: CharacterImagePickerProps) {
  const { isBusy, isHeld, close, run } = useDialogWork({ onClose, onBusyChange: onSavingChange });
  const save = (slots: ImageSlots) =>
    run(async (signal) => {
      const images = await uploadCharacterImages(slots);
      if (signal.aborted) return;
      await onConfirm(images);
      onClose();
    });
  return (
    <CenterModal isOpen={isOpen} onClose={close} className="flex w-full max-w-lg flex-col overflow-hidden">
      <PickerContent isSaving={isBusy} isHeld={isHeld} onClose={close} onSave={save} />
    </CenterModal>
  );
}

interface PickerContentProps {
  isSaving: boolean;
  isHeld: boolean;
  onClose: () => void;
  onSave: (slots: ImageSlots) => Promise<void>;
}

function PickerContent({ isSaving, isHeld, onClose, onSave }: PickerContentProps) {
  const { adopt_page: texts } = useI18n();
  const [tab, setTab] = useState<ImageSlotKey>('avatar');
  const [slots, setSlots] = useState<ImageSlots>();
  const [error, setError] = useState<string>();

  const picker = useImagePicker({
    maxBytes: MAX_IMAGE_BYTES,
    onRefuse: (reason) => setError(reason === 'size' ? texts.avatar_too_large : texts.avatar_invalid_type),
    onPick(file) {
      const slot = { file, crop: DEFAULT_FOCAL_CROP };
      setError(undefined);
      setSlots((all) => (all ? { ...all, [tab]: slot } : { avatar: slot, cover: slot, background: slot }));
    },
  });

  const confirm = () => {
    if (!slots) return;
    setError(undefined);
    onSave(slots).catch((failure: unknown) => setError(messageOf(failure, texts.an_error_occurred)));
  };

  const tabs = SLOT_KEYS.map((id) => ({
    id,
    label: (
      <span className="flex items-center gap-1.5">
        {texts[`image_picker_tab_${id}`]}
        {slots && <span className="bg-accent size-1.5 rounded-full" />}
      </span>
    ),
  }));

  return (
    <>
      <div className="px-5 pt-5 md:px-6 md:pt-6">
        <OverlayHeader
          title={texts.image_picker_title}
          description={texts.image_picker_subtitle}
          closeLabel={texts.image_picker_close_aria}
          closeTestId="char-image-picker-close"
          onClose={onClose}
        />
        <UnderlineTabBar
          tabs={tabs}
          activeTab={tab}
          onSelect={setTab}
          tabTestIdPrefix="char-image-picker-tab"
          className="mt-2"
        />
      </div>
      <div role="tabpanel" inert={isSaving} className="min-h-0 overflow-y-auto overscroll-contain px-5 pt-4 md:px-6">
        {slots ? (
          <CharacterImageCropSlot
            slotKey={tab}
            slot={slots[tab]}
            picker={picker}
            onChange={(crop) => setSlots({ ...slots, [tab]: { ...slots[tab], crop } })}
          />
        ) : (
          <PickImageButton
            data-testid="char-image-picker-pick-first"
            picker={picker}
            label={texts.image_picker_pick_cta}
            hint={texts.image_picker_pick_hint}
          />
        )}
        {picker.input}
      </div>
      <footer className="flex flex-col gap-3 p-5 pt-4 md:px-6 md:pb-6">
        {error && <FormError data-testid="char-image-picker-error">{error}</FormError>}
        {slots && <p className="text-muted text-xs">{texts.image_picker_first_image_applied}</p>}
        <div className="grid grid-cols-2 gap-3">
          <Button variant="secondary" data-testid="char-image-picker-cancel" disabled={isHeld} onClick={onClose}>
            {texts.image_picker_cancel}
          </Button>
          <Button
            data-testid="char-image-picker-confirm"
            disabled={!slots || isSaving || picker.isBusy}
            onClick={confirm}
          >
            {isSaving && <Spinner />}
            {isSaving ? texts.image_picker_saving : texts.image_picker_confirm}
          </Button>
        </div>
      </footer>
    </>
  );
}

interface CropSlotProps {
  slotKey: ImageSlotKey;
  slot: CropResult;
  picker: { open: () => void; isBusy: boolean };
  onChange: (crop: FocalCrop) => void;
}

function CharacterImageCropSlot({ slotKey, slot: { file, crop }, picker, onChange }: CropSlotProps) {
  const { adopt_page: texts } = useI18n();
  return (
    <>
      {/* As high as the tallest frame, so that the tabs stay where they are. */}
      <div className="flex h-(--stage-height) items-center [--stage-height:min(44dvh,78vw,464px)]">
        <CropStage
          image={useImagePreview(file)}
          aspectRatio={CHARACTER_IMAGE_ASPECTS[slotKey]}
          shape={slotKey === 'avatar' ? 'round' : 'rect'}
          crop={crop}
          onChange={onChange}
        />
      </div>
      <div className="mt-3 flex flex-wrap items-center gap-3 pb-1">
        <ZoomSlider label={texts.image_picker_zoom_aria} crop={crop} onChange={onChange} />
        <Button variant="outline" size="sm" disabled={picker.isBusy} onClick={picker.open}>
          {picker.isBusy && <Spinner />}
          {texts.image_picker_replace_for_tab}
        </Button>
      </div>
    </>
  );
}
