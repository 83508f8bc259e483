import { ImageIcon } from 'lucide-react';
import { formatChineseDateTime } from '#admin/frame/formats.ts';
import type { StickerOwner } from '#core/api/admin/stickers.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';

export const stickerUserDisplayName = (user: StickerOwner) =>
  user.nickname || user.userHandle || user.phone || user.email || user.id;

export const stickerUserContact = (user: StickerOwner) => user.phone || user.email || user.id;

export const formatStickerTime = (time: string) => formatChineseDateTime(time, '-');

export const StickerImage = ({
  src,
  alt = '',
  className,
}: {
  src: string | null;
  alt?: string;
  className?: string;
}) => (
  <span
    className={mergeClassNames(
      'bg-page text-faint grid size-10 shrink-0 place-items-center overflow-hidden rounded-md',
      className,
    )}
  >
    {src ? (
      <CachedImage src={src} alt={alt} loading="lazy" className="size-full min-h-0 object-contain" />
    ) : (
      <ImageIcon className="size-4" />
    )}
  </span>
);
