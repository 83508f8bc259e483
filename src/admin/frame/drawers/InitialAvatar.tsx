import { useState } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';

interface InitialAvatarProps {
  src?: string | null;
  name: string;
  className: string;
}

/** The picture, else the first letter of the name. The name itself always stands beside it. */
export function InitialAvatar({ src, name, className }: InitialAvatarProps) {
  const [failedSrc, setFailedSrc] = useState<string>();
  // By code point: an emoji is not cut in half.
  const [initial = '?'] = name;
  return (
    <span
      aria-hidden="true"
      className={mergeClassNames(
        'bg-raised text-muted grid shrink-0 place-items-center overflow-hidden rounded-full font-medium',
        className,
      )}
    >
      {src && src !== failedSrc ? (
        <CachedImage src={src} alt="" onError={() => setFailedSrc(src)} className="size-full min-h-0 object-cover" />
      ) : (
        initial.toUpperCase()
      )}
    </span>
  );
}
