import type { FeedComment, FeedPost } from '#core/api/feed.ts';
import { say, type Text } from '../server/context.ts';
import { collection } from '../server/store.ts';
import { characters } from './characters.ts';
import type { Principal } from './friendships.ts';
import { users } from './users.ts';

export interface Post {
  id: string;
  author: Principal;
  content: Text;
  mediaUrls: readonly string[];
  topic?: Text;
  /** Likes from before anybody here could like it. */
  likeCount: number;
  likedBy: readonly string[];
  createdAt: string;
}

export interface Comment {
  id: string;
  postId: string;
  author: Principal;
  content: Text;
  createdAt: string;
}

export const posts = collection<Post>('posts');
export const comments = collection<Comment>('comments', (comment) => comment.postId);

function authorView({ kind, id }: Principal) {
  const author = kind === 'user' ? users.get(id) : characters.get(id);
  const name = author && ('nickname' in author ? author.nickname : author.name);
  return author ? { id, kind, name: say(name ?? ''), avatarUrl: author.avatarUrl ?? null } : null;
}

export const postView = (post: Post, viewerId: string): FeedPost => ({
  id: post.id,
  authorId: post.author.id,
  authorType: post.author.kind,
  author: authorView(post.author),
  content: say(post.content),
  mediaUrls: post.mediaUrls,
  createdAt: post.createdAt,
  likeCount: post.likeCount + post.likedBy.length,
  commentCount: comments.of(post.id).length,
  isLiked: post.likedBy.includes(viewerId),
  recentLikers: post.likedBy.slice(-3).flatMap((id) => authorView({ kind: 'user', id }) ?? []),
  ...(post.topic && { topicName: say(post.topic) }),
});

export const commentView = ({ id, postId, author, content, createdAt }: Comment): FeedComment => ({
  id,
  postId,
  authorId: author.id,
  authorType: author.kind,
  author: authorView(author),
  content: say(content),
  createdAt,
});
