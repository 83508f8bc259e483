import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { MAX_POST_IMAGES } from '#social/feed/feedLimits.ts';

/** Every tile has its size before its image arrives. */
export function FeedPostMediaGrid({ urls }: { urls: readonly string[] }) {
  const shown = urls.slice(0, MAX_POST_IMAGES);
  const further = urls.length - shown.length;
  const isSingle = urls.length === 1;
  const columns = urls.length > 4 ? 'grid-cols-3' : 'grid-cols-2';
  return (
    <div
      data-testid="feed-post-media"
      className={`mt-3 grid gap-1 overflow-hidden rounded-xl md:max-w-sm ${isSingle ? 'grid-cols-1' : columns}`}
    >
      {shown.map((url, index) => (
        <div
          key={index}
          className={`bg-raised relative w-full ${isSingle ? 'aspect-4/3 max-h-105 min-h-55' : 'aspect-square'}`}
        >
          <CachedImage
            src={url}
            alt={`动态图片 ${index + 1}`}
            loading="lazy"
            className="absolute inset-0 size-full object-cover"
          />
          {further > 0 && index === shown.length - 1 && (
            <span className="absolute inset-0 grid place-items-center bg-black/50 text-lg font-semibold text-white">
              +{further}
            </span>
          )}
        </div>
      ))}
    </div>
  );
}
