import { Camera, Images, X } from 'lucide-react';
import { useRef } from 'react';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { ActionTile } from '#shell/ui/ActionTile.tsx';
import { Button } from '#shell/ui/Button.tsx';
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
    <ResponsiveDialog isOpen={isOpen} onClose={onClose} mobileClassName="p-4" desktopClassName="p-4">
      <div className="flex items-center justify-between">
        <h2 className="text-lg">{title}</h2>
        <Button variant="ghost" size="icon" aria-label="关闭" onClick={onClose} className="-mr-2">
          <X className="size-5" />
        </Button>
      </div>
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
    </ResponsiveDialog>
  );
}
