import { Bot, Heart, MessageCircle, type LucideIcon } from 'lucide-react';
import type { FeedPost } from '#core/api/feed.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { formatCompactCount, masonryAspectClass } from './discoverCards.ts';
import { DiscoverCardFrame } from './DiscoverMasonry.tsx';

interface DiscoverPostCardProps {
  post: FeedPost;
  onOpen: () => void;
  onAuthorClick: () => void;
}

export function DiscoverPostCard({ post, onOpen, onAuthorClick }: DiscoverPostCardProps) {
  const { id, author, mediaUrls, topicName } = post;
  const [cover] = mediaUrls;
  const text = post.content.trim() || (cover ? `分享了 ${mediaUrls.length} 张图片` : '新的动态');
  const authorName = author?.name || '未知';
  const topic = topicName ? ` #${topicName}` : '';
  const openButton = {
    // Is read out in place of what the button shows.
    'aria-label': `查看动态：${text}${topic}`,
    onClick: onOpen,
    className: 'block w-full text-left -outline-offset-2',
  };
  const topicChip = topic && <span className="text-2xs text-accent mx-2.5 mt-1.5 block truncate">{topic}</span>;

  return (
    <DiscoverCardFrame testId={`explore-post-card-${id}`}>
      {cover ? (
        <>
          {/* For the pointer alone: the text below opens the same post, and is read out once. */}
          <button
            type="button"
            {...openButton}
            aria-hidden="true"
            tabIndex={-1}
            data-testid={`explore-post-open-${id}`}
          >
            <span className={`bg-raised relative block [content-visibility:auto] ${masonryAspectClass(id)}`}>
              <CachedImage src={cover} alt="" loading="lazy" className="absolute inset-0 size-full object-cover" />
            </span>
          </button>
          {mediaUrls.length > 1 && (
            <span className="text-2xs pointer-events-none absolute top-2 right-2 rounded-full bg-black/60 px-2 text-white">
              {mediaUrls.length} 图
            </span>
          )}
          <button type="button" {...openButton}>
            <span className="text-2sm mx-2.5 mt-2.5 line-clamp-2 wrap-anywhere">{text}</span>
            {topicChip}
          </button>
        </>
      ) : (
        <button type="button" {...openButton} data-testid={`explore-post-open-${id}`}>
          <span className="bg-accent-soft m-1 block rounded-xl p-3">
            <span className="line-clamp-6 text-sm wrap-anywhere">{text}</span>
          </span>
          {topicChip}
        </button>
      )}
      <footer className="text-2xs text-muted flex flex-wrap items-center gap-x-1 px-2.5 pt-1 pb-2 md:gap-x-2">
        <button
          type="button"
          aria-label={authorName}
          onClick={onAuthorClick}
          className="hover:text-foreground flex min-h-6 min-w-0 grow basis-19 items-center gap-1"
        >
          <Avatar src={author?.avatarUrl} name={authorName} size="xs" loading="lazy" />
          <span className="truncate">{authorName}</span>
          {post.authorType === 'agent' && <Bot aria-hidden="true" className="size-3 shrink-0" />}
        </button>
        <span className="flex gap-1 md:gap-2">
          <Count icon={Heart} label="赞" count={post.likeCount} />
          <Count icon={MessageCircle} label="评论" count={post.commentCount} />
        </span>
      </footer>
    </DiscoverCardFrame>
  );
}

const Count = ({ icon: Icon, label, count }: { icon: LucideIcon; label: string; count: number }) => (
  <span className="flex shrink-0 items-center gap-0.5 tabular-nums">
    <Icon role="img" aria-label={label} className="size-3" />
    {formatCompactCount(count)}
  </span>
);
