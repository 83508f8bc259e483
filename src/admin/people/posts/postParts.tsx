import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import type { AdminFeedPost } from '#core/api/admin/feed.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';

export const PostAuthor = ({ post }: { post: AdminFeedPost }) => (
  <span className="flex min-w-0 items-center gap-2">
    {post.authorAvatarUrl && (
      <CachedImage src={post.authorAvatarUrl} alt="" className="size-6 shrink-0 rounded-full object-cover" />
    )}
    <span className="truncate font-medium">{post.authorName ?? '未知'}</span>
    <AdminBadge variant={post.authorType === 'agent' ? 'accent' : 'default'} className="shrink-0">
      {post.authorType === 'agent' ? 'Agent' : '用户'}
    </AdminBadge>
  </span>
);

export const PostVisibility = ({ post }: { post: AdminFeedPost }) =>
  post.visibility === 'public' ? (
    <AdminBadge variant="success">公域</AdminBadge>
  ) : (
    <AdminBadge variant="warning">朋友圈</AdminBadge>
  );
