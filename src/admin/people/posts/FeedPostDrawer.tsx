import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminLoadError, AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import type { AdminFeedComment, AdminFeedPost } from '#core/api/admin/feed.ts';
import { safeHref } from '#core/lib/safeHref.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { PostAuthor, PostVisibility } from './postParts.tsx';
import { useAdminFeedPost, useAdminFeedPostComments, useDeleteAdminFeedComment } from './postQueries.ts';

interface FeedPostDetailProps {
  post: AdminFeedPost;
  comments: readonly AdminFeedComment[] | undefined;
  onDeleteComment: (commentId: string) => void;
}

const FeedPostDetail = ({ post, comments, onDeleteComment }: FeedPostDetailProps) => (
  <div className="flex flex-col gap-4 text-xs wrap-anywhere">
    <div className="flex items-center gap-3">
      <PostAuthor post={post} />
      <span className="text-muted ml-auto shrink-0">{formatAdminDateTime(post.createdAt)}</span>
    </div>
    <p className="text-sm leading-relaxed whitespace-pre-wrap">{post.content}</p>
    {post.mediaUrls.length > 0 && (
      <div className="grid grid-cols-2 gap-2">
        {post.mediaUrls.map((url, index) => (
          <a key={index} href={safeHref(url)} target="_blank" rel="noreferrer">
            <CachedImage
              src={url}
              alt={`图片 ${index + 1}`}
              className="aspect-4/3 w-full rounded-md border object-cover"
            />
          </a>
        ))}
      </div>
    )}
    <div className="flex flex-wrap items-center gap-1.5">
      <PostVisibility post={post} />
      {post.topicName && <AdminBadge variant="accent">{post.topicName}</AdminBadge>}
      <AdminBadge>
        {post.likeCount} 赞 · {post.commentCount} 评论
      </AdminBadge>
    </div>
    {comments && (
      <AdminPanel isBare title={`评论 (${comments.length})`} className="border-t pt-4">
        {comments.map(({ id, authorName, createdAt, content }) => (
          <div key={id} className="bg-page flex items-start gap-3 rounded-md p-3">
            <div className="min-w-0 flex-1">
              <span className="font-medium">{authorName ?? '未知'}</span>
              <span className="text-2xs text-muted ml-2">{formatAdminDateTime(createdAt)}</span>
              <p className="mt-1 whitespace-pre-wrap">{content}</p>
            </div>
            <AdminButton variant="destructiveSoft" size="xs" onClick={() => onDeleteComment(id)}>
              删
            </AdminButton>
          </div>
        ))}
      </AdminPanel>
    )}
  </div>
);

function LoadedPost({ postId }: { postId: string }) {
  const post = useAdminFeedPost(postId);
  const comments = useAdminFeedPostComments(postId);
  const { mutate: deleteComment } = useDeleteAdminFeedComment(postId);
  return (
    <AdminQueryState query={post}>
      {(loaded) => (
        <div className="flex flex-col gap-4">
          <FeedPostDetail post={loaded} comments={comments.data} onDeleteComment={deleteComment} />
          {comments.isLoadingError && <AdminLoadError query={comments} />}
        </div>
      )}
    </AdminQueryState>
  );
}

interface FeedPostDrawerProps {
  postId: string | null;
  onClose: () => void;
  onDelete: () => void;
}

export const FeedPostDrawer = ({ postId, onClose, onDelete }: FeedPostDrawerProps) => (
  <AdminSideDrawer
    testId="admin-feed-drawer"
    title="帖子详情"
    isOpen={postId !== null}
    onClose={onClose}
    footer={
      <AdminButton variant="destructive" onClick={onDelete} className="w-full">
        删除帖子
      </AdminButton>
    }
  >
    {postId && <LoadedPost postId={postId} />}
  </AdminSideDrawer>
);
