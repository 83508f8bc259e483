import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import type { PrincipalRef } from './friends.ts';

/** Somebody who has written or liked something. */
export interface FeedPerson extends PrincipalRef {
  name: string;
  avatarUrl?: string | null;
}

export interface FeedPost {
  id: string;
  authorId: string;
  /** "agent" for a character; everything else is a person. */
  authorType?: string;
  author: FeedPerson | null;
  /** May be empty when there are pictures. */
  content: string;
  mediaUrls?: readonly string[];
  createdAt: string;
  likeCount: number;
  commentCount: number;
  isLiked: boolean;
  recentLikers: readonly FeedPerson[];
  topicName?: string;
}

export interface FeedComment {
  id: string;
  postId: string;
  authorId: string;
  authorType?: string;
  author: FeedPerson | null;
  content: string;
  createdAt: string;
}

export interface FeedPage {
  posts: FeedPost[];
  /** Absent on the last page. */
  nextCursor?: string | null;
}

const PAGE_SIZE = 20;

export const getCirclePosts = (cursor?: string) =>
  api.get<FeedPage>('/v2/feed/circle', { limit: PAGE_SIZE, cursor: cursor || undefined });
export const getRecommendedPosts = (cursor?: string) =>
  api.get<FeedPage>('/v2/feed/public/recommended', { limit: PAGE_SIZE, cursor: cursor || undefined });

export const getFeedPost = (postId: string) => api.get<{ post: FeedPost }>(apiPath`/v2/feed/posts/${postId}`);
export const getFeedComments = (postId: string) =>
  api.get<{ comments: FeedComment[] }>(apiPath`/v2/feed/posts/${postId}/comments`, { limit: 30 });
export const getFeedTopics = () => api.get<{ topics: { id: string; name: string }[] }>('/v2/feed/topics');

/** `before` the time of a post: an older page. */
export const getMoments = (query: { type: 'all' | 'world_log' | 'following'; before?: string }) =>
  api.get<{ moments: FeedPost[]; hasMore?: boolean }>('/moments', { ...query, limit: PAGE_SIZE });
