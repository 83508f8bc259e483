import { Camera, Image } from 'lucide-react';
import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { ImageCropDialog } from '#characters/pictures/ImageCropDialog.tsx';
import { ImageImportWizard } from '#characters/pictures/ImageImportWizard.tsx';
import { useImagePicker } from '#characters/pictures/useImagePicker.tsx';
import type { AdminLegacyCharacter } from '#core/api/admin/legacyCharacters.ts';
import { CroppedImage } from '#shell/images/CroppedImage.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { LegacyCharacterPage, LegacyNotice, WithLegacyCharacter } from './LegacyCharacterPage.tsx';
import { useAssetUploads } from './useAssetUploads.ts';

export const AdminCharacterAssets = () => (
  <WithLegacyCharacter>{(character) => <Assets key={character.id} character={character} />}</WithLegacyCharacter>
);

/** A file picker, and the props of the dialog that its file opens. */
function usePickedImage() {
  const [file, setFile] = useState<File>();
  const picker = useImagePicker({ onPick: setFile });
  return { ...picker, dialog: { isOpen: file !== undefined, file, onClose: () => setFile(undefined) } };
}

function Assets({ character }: { character: AdminLegacyCharacter }) {
  const { name, avatarUrl, coverUrl, coverCrop, backgroundImageUrl } = character;
  const [initial] = name;
  const { busy, saveAvatar, saveCover, saveImport } = useAssetUploads(character.id);
  const avatar = usePickedImage();
  const cover = usePickedImage();
  const shared = usePickedImage();

  return (
    <LegacyCharacterPage
      testId="admin-character-assets"
      title="资源"
      character={character}
      crumbs={[{ label: '资源' }]}
      notice={<LegacyNotice />}
    >
      <section className="bg-raised relative grid aspect-16/5 min-h-40 w-full place-items-center overflow-hidden rounded-lg border">
        {coverUrl ? (
          <CroppedImage
            src={coverUrl}
            crop={coverCrop}
            alt={`${name} cover`}
            data-testid="admin-character-assets-cover-image"
            className="absolute size-full object-cover"
          />
        ) : (
          <Image className="text-faint size-8" />
        )}
        <div className="absolute right-3 bottom-3 flex gap-2">
          <AdminButton
            variant="secondary"
            data-testid="admin-character-assets-shared-upload"
            disabled={busy !== undefined}
            onClick={shared.open}
            className="bg-surface"
          >
            导入图片
          </AdminButton>
          <AdminButton
            data-testid="admin-character-assets-cover-upload"
            disabled={busy === 'cover'}
            onClick={cover.open}
          >
            {busy === 'cover' ? '上传中' : '更换封面'}
          </AdminButton>
        </div>
      </section>

      <section className="flex items-center gap-4 rounded-lg border p-4">
        <div className="bg-raised text-muted relative grid size-24 shrink-0 place-items-center rounded-xl text-2xl">
          {avatarUrl ? (
            <CachedImage
              src={avatarUrl}
              alt={name}
              data-testid="admin-character-assets-avatar-image"
              className="size-24 rounded-xl object-cover"
            />
          ) : (
            initial
          )}
          <AdminButton
            size="icon"
            aria-label="更换头像"
            data-testid="admin-character-assets-avatar-upload"
            disabled={busy === 'avatar'}
            onClick={avatar.open}
            className="absolute -right-1.5 -bottom-1.5 rounded-full"
          >
            <Camera />
          </AdminButton>
        </div>
        <div className="min-w-0 wrap-anywhere">
          <h2 className="text-base">{name}</h2>
          <p className="text-muted text-xs">{character.world?.name ?? '无世界'}</p>
        </div>
      </section>

      <AdminPanel title="壁纸 (backgroundImageUrl)">
        {backgroundImageUrl ? (
          <CachedImage
            src={backgroundImageUrl}
            alt="壁纸"
            data-testid="admin-character-assets-background-image"
            className="max-h-64 max-w-full self-start rounded-md"
          />
        ) : (
          <p className="text-muted text-xs">暂无壁纸</p>
        )}
      </AdminPanel>

      {avatar.input}
      {cover.input}
      {shared.input}
      <ImageCropDialog
        {...avatar.dialog}
        kind="avatar"
        title="裁剪角色头像"
        confirmLabel="保存头像"
        onConfirm={(result) => saveAvatar(result).finally(avatar.dialog.onClose)}
      />
      <ImageCropDialog
        {...cover.dialog}
        kind="cover"
        title="裁剪角色封面"
        confirmLabel="保存封面"
        initialCrop={coverCrop}
        onConfirm={(result) => saveCover(result).finally(cover.dialog.onClose)}
      />
      <ImageImportWizard {...shared.dialog} title="导入角色图片" onComplete={saveImport} />
    </LegacyCharacterPage>
  );
}
