import { Sparkles, Upload } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { failedChangeText } from '#admin/frame/data/adminMutation.ts';
import { InitialAvatar } from '#admin/frame/drawers/InitialAvatar.tsx';
import { AdminButton, type AdminButtonProps } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { ImageCropDialog } from '#characters/pictures/ImageCropDialog.tsx';
import { useImageGeneration } from '#characters/pictures/imageGenQueries.ts';
import { useImagePicker } from '#characters/pictures/useImagePicker.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { type PickedImage, useUploadCharacterImage } from './imageQueries.ts';

interface ImageFieldsProps {
  name: string;
  values: {
    avatarUrl: string | null;
    coverUrl: string | null;
    appearanceDescription?: string | null;
    gender?: string | null;
  };
  avatarShape: 'circle' | 'square';
  onChange: (images: { avatarUrl?: string; coverUrl?: string }) => void;
}

/** Avatar and cover. An upload or a generation that ends after this has unmounted is dropped. */
export function ImageFields({ name, values, avatarShape, onChange }: ImageFieldsProps) {
  const [picked, setPicked] = useState<PickedImage>();
  const avatarPicker = useImagePicker({ onPick: (file) => setPicked({ kind: 'avatar', file }) });
  const coverPicker = useImagePicker({ onPick: (file) => setPicked({ kind: 'cover', file }) });
  const upload = useUploadCharacterImage();
  const generation = useImageGeneration({ errorText: failedChangeText });
  const kind = picked?.kind ?? 'avatar';
  const closeDialog = () => setPicked(undefined);

  function generateAvatar() {
    const description = values.appearanceDescription || name;
    if (!description) return;
    generation.mutate(
      { description, gender: values.gender ?? undefined, aspectRatio: '1:1', n: 1 },
      { onSuccess: ({ imageUrls: [avatarUrl] }) => avatarUrl && onChange({ avatarUrl }) },
    );
  }

  return (
    <AdminPanel isBare title="形象">
      <div className="flex gap-3">
        <div className="group relative shrink-0">
          <InitialAvatar
            src={values.avatarUrl}
            name={name}
            className={avatarShape === 'circle' ? 'size-24 text-2xl' : 'size-24 rounded-lg text-2xl'}
          />
          <Overlay isPinned={generation.isPending || !values.avatarUrl}>
            <OverlayButton label="上传头像" onClick={avatarPicker.open}>
              <Upload />
            </OverlayButton>
            <OverlayButton label="AI 生成头像" disabled={generation.isPending} onClick={generateAvatar}>
              {generation.isPending ? <Spinner /> : <Sparkles />}
            </OverlayButton>
          </Overlay>
        </div>
        <div className="group bg-raised text-muted relative grid h-24 min-w-0 flex-1 place-items-center overflow-hidden rounded-lg">
          {values.coverUrl ? (
            <CachedImage src={values.coverUrl} alt="封面" className="absolute size-full object-cover" />
          ) : (
            '无封面'
          )}
          <Overlay isPinned={!values.coverUrl}>
            <OverlayButton label="上传封面" onClick={coverPicker.open}>
              <Upload />
            </OverlayButton>
          </Overlay>
        </div>
      </div>
      {avatarPicker.input}
      {coverPicker.input}
      <ImageCropDialog
        isOpen={picked !== undefined}
        file={picked?.file}
        kind={kind}
        title={kind === 'avatar' ? '裁剪头像' : '裁剪封面'}
        confirmLabel={upload.isPending ? '上传中...' : '确认'}
        onClose={closeDialog}
        onConfirm={({ file }) => upload.mutateAsync({ kind, file }, { onSuccess: onChange, onError: closeDialog })}
      />
    </AdminPanel>
  );
}

/** Shows on hover and on focus, and always where there is no mouse. */
const Overlay = ({ isPinned, children }: { isPinned: boolean; children: ReactNode }) => (
  <div
    data-pinned={isPinned}
    className="absolute right-1 bottom-1 flex gap-1 opacity-0 transition-opacity group-hover:opacity-100 focus-within:opacity-100 data-[pinned=true]:opacity-100 pointer-coarse:opacity-100"
  >
    {children}
  </div>
);

const OverlayButton = ({ label, ...button }: AdminButtonProps & { label: string }) => (
  <AdminButton
    {...button}
    variant="secondary"
    size="icon"
    aria-label={label}
    title={label}
    className="bg-surface text-foreground size-7"
  />
);
