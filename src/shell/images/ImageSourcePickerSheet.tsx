import { Camera, Images } from 'lucide-react';
import { useRef } from 'react';
import { Dialog } from '#shell/overlays/Dialog.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { ActionTile } from '#shell/ui/ActionTile.tsx';
import { FileInput } from '#shell/ui/FileInput.tsx';

interface ImageSourcePickerSheetProps {
  isOpen: boolean;
  onClose: () => void;
  /** The sheet closes when this has ended. */
  onSelectFile: (file: File) => unknown;
  title?: string;
  testIdPrefix?: string;
}

/** Asks for a picture: a new one or one from the album. */
export function ImageSourcePickerSheet({
  isOpen,
  onClose,
  onSelectFile,
  title = '选择图片',
  testIdPrefix = 'image-picker',
}: ImageSourcePickerSheetProps) {
  const camera = useRef<HTMLInputElement>(null);
  const album = useRef<HTMLInputElement>(null);
  const handleFiles = async ([file]: File[]) => {
    if (file) await onSelectFile(file);
    onClose();
  };
  return (
    <Dialog isOpen={isOpen} onClose={onClose}>
      <OverlayHeader title={title} onClose={onClose} />
      <div className="mt-2 grid grid-cols-4">
        <ActionTile
          icon={Camera}
          label="拍摄照片"
          data-testid={`${testIdPrefix}-btn-camera`}
          onClick={() => camera.current?.click()}
        />
        <ActionTile
          icon={Images}
          label="相册选择"
          data-testid={`${testIdPrefix}-btn-album`}
          onClick={() => album.current?.click()}
        />
      </div>
      <FileInput ref={camera} accept="image/*" capture="environment" onFiles={handleFiles} />
      <FileInput ref={album} accept="image/*" onFiles={handleFiles} />
    </Dialog>
  );
}
