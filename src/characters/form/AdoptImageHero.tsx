import { Camera, ImageIcon } from 'lucide-react';
import type { CharacterPictures } from '#core/media/characterDraft.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import type { FormMode } from './formStatus.ts';

interface AdoptImageHeroProps {
  mode: FormMode;
  pictures: CharacterPictures;
  isUploading: boolean;
  disabled: boolean;
  onClick: () => void;
}

const waitingHints = { edit: '请稍等，保存完成后就能继续保存', create: '请稍等，保存完成后就能继续创建' };

export function AdoptImageHero({ mode, pictures, isUploading, disabled, onClick }: AdoptImageHeroProps) {
  const { adopt_page: t } = useI18n();
  const { avatarUrl } = pictures;
  const backdrop = pictures.backgroundImageUrl ?? avatarUrl;
  const invitation = backdrop ? t.avatar_change : t.avatar_edit;
  const avatar = avatarUrl ? <CachedImage src={avatarUrl} alt="" className="size-20 object-cover" /> : <ImageIcon />;
  return (
    <div className="from-accent to-accent-strong relative h-56 w-full overflow-hidden rounded-2xl bg-linear-to-br text-white">
      {backdrop && <CachedImage src={backdrop} alt="" className="absolute inset-0 size-full object-cover" />}
      <span className="absolute inset-0 flex items-end bg-linear-to-t from-black/65 to-transparent p-4">
        <span className="flex min-w-0 items-center gap-3">
          <span className="grid size-20 shrink-0 place-items-center overflow-hidden rounded-full bg-black/35 ring-2 ring-white/80">
            {isUploading ? <Spinner size={24} /> : avatar}
          </span>
          <span className="min-w-0">
            <span data-testid="character-create-hero-status" className="block text-base font-semibold">
              {isUploading ? '图片处理中…' : invitation}
            </span>
            <span className="block text-xs">{isUploading ? waitingHints[mode] : t.avatar_upload_hint}</span>
          </span>
        </span>
      </span>
      <span className="absolute top-3 right-3 grid size-10 place-items-center rounded-full bg-black/35">
        {isUploading ? <Spinner size={20} /> : <Camera size={20} />}
      </span>
      <button
        type="button"
        data-testid="character-create-avatar-trigger"
        aria-label={t.avatar_edit}
        disabled={disabled}
        onClick={onClick}
        className="absolute inset-0 rounded-2xl -outline-offset-2"
      />
    </div>
  );
}
