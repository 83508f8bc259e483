import { Heart, MessageCircle, Share2 } from 'lucide-react';
import { useState } from 'react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { formatPostTime } from '#shell/ui/times.ts';
import { CommentList } from './CommentList.tsx';
import { FeedCommentInput, useCommentText } from './FeedCommentInput.tsx';
import { FeedCommentsSheet } from './FeedCommentsSheet.tsx';
import { FEED_CHANNELS, joinLikerNames, type FeedAuthorType, type FeedPostView } from './feedViews.ts';
import { PostDetailImages } from './PostDetailImages.tsx';
import { AuthorAvatar, AuthorName, CharacterTag, PostActionButton } from './PostParts.tsx';
import type { PostComments } from './usePostActions.ts';

interface PostDetailViewProps {
  post: FeedPostView & { channel: string; worldId?: string; worldName?: string };
  comments: PostComments;
  isLiked?: boolean;
  onBack: () => void;
  onLike: (postId: string) => void;
  onShare: (postId: string) => void;
  onComment: (text: string) => Promise<unknown>;
  onAuthorClick: (authorId: string, authorType: FeedAuthorType) => void;
  onWorldClick?: (worldId: string) => void;
}

/** One post with its comments, as a whole page. */
export function PostDetailView(props: PostDetailViewProps) {
  const { post, comments, isLiked = false, onBack, onLike, onShare, onComment, onAuthorClick, onWorldClick } = props;
  const { community } = useI18n();
  const [isSheetOpen, setIsSheetOpen] = useState(false);
  const commentCount = comments.data?.length ?? 0;
  return (
    <StackPage
      title={community.feed_detail_title}
      showDesktopHeader
      backLabel="Go back"
      onBack={onBack}
      containerClassName="px-3"
      contentClassName="gap-5 py-3 md:py-4"
      footer={<CommentBar post={post} onComment={onComment} />}
      footerClassName="px-0 pt-1 pb-0 max-md:mb-0 md:px-0 md:pt-3"
    >
      <article className="bg-surface rounded-2xl border px-4 pt-4 md:px-5">
        <PostHeader post={post} onAuthorClick={onAuthorClick} onWorldClick={onWorldClick} />
        <p
          data-testid="moment-detail-content"
          className="mt-3 text-base/7 wrap-anywhere whitespace-pre-wrap empty:hidden"
        >
          {post.content}
        </p>
        {post.mediaUrls.length > 0 && <PostDetailImages post={post} />}
        <div className="-mx-2.5 flex flex-wrap gap-x-2 py-1.5">
          <PostActionButton
            icon={Heart}
            aria-pressed={isLiked}
            onClick={() => onLike(post.id)}
            className="aria-pressed:text-accent"
          >
            {post.likeCount > 0 ? post.likeCount : community.like_action}
          </PostActionButton>
          <PostActionButton icon={MessageCircle} onClick={() => setIsSheetOpen(true)}>
            {community.comments_section}
            {commentCount > 0 && ` (${commentCount})`}
          </PostActionButton>
          <PostActionButton icon={Share2} onClick={() => onShare(post.id)} className="ml-auto">
            {community.share_action}
          </PostActionButton>
        </div>
        {post.recentLikers.length > 0 && <Likers post={post} />}
      </article>
      <section>
        <h2 className="mb-2 px-1 text-sm">{community.comments_section}</h2>
        <CommentList
          comments={comments}
          onAuthorClick={onAuthorClick}
          rowClassName="bg-surface rounded-2xl border px-4 py-3 md:px-5"
        />
      </section>
      <FeedCommentsSheet
        postId={post.id}
        isOpen={isSheetOpen}
        comments={comments}
        onClose={() => setIsSheetOpen(false)}
        onSubmit={onComment}
      />
    </StackPage>
  );
}

function PostHeader(props: Pick<PostDetailViewProps, 'post' | 'onAuthorClick' | 'onWorldClick'>) {
  const { post, onAuthorClick, onWorldClick } = props;
  const channel = FEED_CHANNELS.find(({ id }) => id === post.channel) ?? FEED_CHANNELS[0];
  const openAuthor = () => onAuthorClick(post.authorId, post.authorType);
  return (
    <header className="flex items-center gap-3">
      <AuthorAvatar author={post.author} size="md" onClick={openAuthor} />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-1.5">
          <AuthorName author={post.author} onClick={openAuthor} className="text-md" />
          {post.authorType === 'character' && <CharacterTag label="Agent" />}
        </div>
        <div className="text-muted flex items-baseline gap-2 text-xs">
          <span className="shrink-0">
            {channel.emoji} {channel.name}
          </span>
          {post.worldName && (
            <button type="button" onClick={() => onWorldClick?.(post.worldId ?? '')} className="text-accent truncate">
              @{post.worldName}
            </button>
          )}
          <time className="text-2xs ml-auto shrink-0 tabular-nums">{formatPostTime(post.createdAt)}</time>
        </div>
      </div>
    </header>
  );
}

function Likers({ post: { recentLikers, likeCount } }: { post: FeedPostView }) {
  const { community } = useI18n();
  return (
    <div data-testid="moment-detail-likers" className="flex items-center gap-2 border-t py-3">
      <span aria-hidden="true" className="flex shrink-0 -space-x-1">
        {recentLikers.slice(0, 3).map(({ id, name, avatarUrl }) => (
          <Avatar key={id} src={avatarUrl} name={name} size="xs" className="ring-surface ring-2" />
        ))}
      </span>
      <p className="text-muted min-w-0 text-xs wrap-anywhere">
        <span className="text-foreground">{joinLikerNames(recentLikers)}</span>
        {likeCount > recentLikers.length && ` ${community.and_more_people(likeCount)}`} {community.liked_by}
      </p>
    </div>
  );
}

const CommentBar = ({ post, onComment }: Pick<PostDetailViewProps, 'post' | 'onComment'>) => (
  <FeedCommentInput
    {...useCommentText(`comment:${post.id}`, onComment)}
    testIdPrefix="moment-detail-comment"
    inputTestId="moment-detail-comment-input"
    submitTestId="moment-detail-comment-submit"
  />
);
