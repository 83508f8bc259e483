import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { messageOf } from '#core/lib/messageOf.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from '#shell/ui/Button.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { CharacterImagePicker } from '../pictures/CharacterImagePicker.tsx';
import { ImageImportWizard } from '../pictures/ImageImportWizard.tsx';
import { useImagePicker } from '../pictures/useImagePicker.tsx';
import { AdoptImageHero } from './AdoptImageHero.tsx';
import { importImagesMutation } from './formQueries.ts';
import type { CharacterFields } from './useCharacterFields.ts';

interface FormImagesProps {
  fields: CharacterFields;
  isUploading: boolean;
  isSubmitting: boolean;
  onUploadingChange: (isUploading: boolean) => void;
}

/** The images of a character that does not exist yet: they are uploaded now and sent with the form. */
export function NewCharacterImages({ fields, isUploading, isSubmitting, onUploadingChange }: FormImagesProps) {
  const [isPicking, setIsPicking] = useState(false);
  return (
    <>
      <AdoptImageHero
        mode="create"
        pictures={fields.values}
        isUploading={isUploading}
        disabled={isSubmitting}
        onClick={() => setIsPicking(true)}
      />
      <CharacterImagePicker
        isOpen={isPicking}
        onClose={() => setIsPicking(false)}
        onSavingChange={onUploadingChange}
        onConfirm={fields.update}
      />
    </>
  );
}

interface SavedCharacterImagesProps extends FormImagesProps {
  characterId: string | undefined;
  onError: (message: string) => void;
}

/** The images of an existing character: they change at once, apart from the form. */
export function SavedCharacterImages(props: SavedCharacterImagesProps) {
  const { characterId, fields, isUploading, isSubmitting, onUploadingChange, onError } = props;
  const { adopt_page: t } = useI18n();
  const [file, setFile] = useState<File | null>(null);
  const chooser = useImagePicker({ onPick: setFile, onRefuse: () => onError(t.avatar_invalid_type) });
  const importImages = useMutation(importImagesMutation);

  const apply = async (avatar: File | undefined, background: File | undefined) => {
    if (!characterId) return;
    onUploadingChange(true);
    await importImages
      .mutateAsync({ characterId, avatar, background, onApplied: fields.update })
      .catch((error: unknown) => onError(messageOf(error, '图片上传失败')));
    onUploadingChange(false);
  };

  return (
    <>
      <AdoptImageHero
        mode="edit"
        pictures={fields.values}
        isUploading={isUploading}
        disabled={isSubmitting || isUploading}
        onClick={chooser.open}
      />
      <Button variant="outline" size="sm" disabled={isUploading} onClick={chooser.open} className="self-start">
        {isUploading && <Spinner />}
        更换头像和壁纸
      </Button>
      {chooser.input}
      <ImageImportWizard
        isOpen={file !== null}
        file={file}
        title="导入角色图片"
        onClose={() => setFile(null)}
        onComplete={({ avatar, background }) => apply(avatar?.file, background?.file)}
      />
    </>
  );
}
