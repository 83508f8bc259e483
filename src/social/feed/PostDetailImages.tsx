import { useState } from 'react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ImageLightbox } from '#shell/overlays/ImageLightbox.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { imageCacheKey } from '#shell/ui/imageKeys.ts';
import type { FeedPostView } from './feedViews.ts';
import { useAuthorName } from './PostParts.tsx';

/** A post's images as thumbnails, each of which opens the viewer. */
export function PostDetailImages({ post }: { post: FeedPostView }) {
  const { community } = useI18n();
  const authorName = useAuthorName(post.author);
  const [viewedIndex, setViewedIndex] = useState<number>();
  const images = post.mediaUrls.map((src, index) => ({
    src,
    alt: community.feed_image_alt(authorName, index),
    imageKey: imageCacheKey(src, 'moment-media'),
  }));
  return (
    <div className="mt-3 grid grid-cols-2 gap-1">
      {images.map((image, index) => (
        <button
          key={index}
          type="button"
          data-testid={`moment-detail-image-${index}`}
          onClick={() => setViewedIndex(index)}
          className="bg-raised aspect-square cursor-zoom-in overflow-hidden rounded-lg"
        >
          <CachedImage {...image} className="size-full object-cover" />
        </button>
      ))}
      <ImageLightbox
        isOpen={viewedIndex !== undefined}
        images={images}
        activeIndex={viewedIndex}
        onActiveIndexChange={setViewedIndex}
        onClose={() => setViewedIndex(undefined)}
        testIdPrefix="moment-detail-lightbox"
      />
    </div>
  );
}
