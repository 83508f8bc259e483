import { ChevronLeft } from 'lucide-react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { CharacterPictures } from '#core/media/characterDraft.ts';
import { CroppedImage } from '#shell/images/CroppedImage.tsx';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { heroButton } from '../heroStyles.ts';

interface ProfileHeroProps {
  hero: CharacterPictures;
  name: string;
  gender: string | null;
  onBack?: () => void;
  onEdit?: () => void;
}

const genderSymbols = new Map([
  ['female', '♀'],
  ['male', '♂'],
]);

export function ProfileHero({ hero, name, gender, onBack, onEdit }: ProfileHeroProps) {
  const cover = hero.coverUrl ?? hero.backgroundImageUrl;
  return (
    <div
      data-testid="profile-hero"
      className={mergeClassNames(
        'relative flex items-end overflow-hidden px-6 pb-11 md:rounded-3xl md:pb-6',
        cover
          ? 'bg-raised h-104 max-h-[70dvh] text-white md:h-96 md:max-h-[50dvh]'
          : 'from-accent to-accent-strong text-on-accent h-48 bg-linear-to-br md:h-40',
      )}
    >
      {cover && (
        <div data-testid="profile-hero-cover" className="absolute inset-0">
          <CroppedImage
            src={cover}
            alt=""
            crop={hero.coverUrl ? hero.coverCrop : null}
            className="size-full object-cover"
          />
          <span className="absolute inset-x-0 bottom-0 h-44 bg-linear-to-t from-black/70 to-transparent md:h-32" />
        </div>
      )}
      <div className="relative flex min-w-0 items-center gap-3">
        <span data-testid="profile-avatar" className="flex">
          <Avatar
            src={hero.avatarUrl}
            variants={hero.avatarVariants}
            name={name}
            gender={gender}
            size="xl"
            className="border-0 ring-2 ring-white/90"
          />
        </span>
        <h1 data-testid="profile-name" className="truncate text-2xl">
          {name}
        </h1>
        {gender && (
          <span
            data-testid="profile-gender-icon"
            className="-ml-1 grid size-6 shrink-0 place-items-center rounded-full bg-black/20 text-sm leading-none"
          >
            {genderSymbols.get(gender) ?? '⚥'}
          </span>
        )}
      </div>
      {onBack && (
        <button
          type="button"
          aria-label="back"
          data-testid="profile-btn-back"
          onClick={onBack}
          className={`${heroButton} left-3`}
        >
          <ChevronLeft size={24} />
        </button>
      )}
      {onEdit && (
        <button
          type="button"
          data-testid="profile-btn-edit"
          onClick={onEdit}
          className={`${heroButton} right-3 px-4 text-sm font-medium`}
        >
          编辑
        </button>
      )}
    </div>
  );
}
