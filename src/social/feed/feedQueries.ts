import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query';
import { getCirclePosts, getFeedComments, getFeedPost, getFeedTopics, getRecommendedPosts } from '#core/api/feed.ts';

/** The beginning of every key here: whoever changes a post asks for all of them anew. */
export const feedQueryKey = ['feed'] as const;

const postKey = (postId: string | null | undefined) => [...feedQueryKey, 'posts', postId || 'pending'];

const postList = (name: readonly string[], getPage: typeof getCirclePosts) =>
  infiniteQueryOptions({
    queryKey: [...feedQueryKey, ...name],
    queryFn: ({ pageParam }) => getPage(pageParam),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor || undefined,
    staleTime: 15_000,
  });

/** What the user, friends and own characters have posted. */
export const feedCircleQuery = postList(['circle'], getCirclePosts);

export const feedRecommendedQuery = postList(['public', 'recommended'], getRecommendedPosts);

/** Null as long as no post is asked for. */
export const feedPostQuery = (postId: string | null | undefined) =>
  queryOptions({
    queryKey: postKey(postId),
    queryFn: async () => (postId ? (await getFeedPost(postId)).post : null),
    staleTime: 15_000,
  });

export const feedPostCommentsQuery = (postId: string | null | undefined) =>
  queryOptions({
    queryKey: [...postKey(postId), 'comments'],
    queryFn: async () => (postId ? (await getFeedComments(postId)).comments : []),
    staleTime: 10_000,
  });

export const feedTopicsQuery = queryOptions({
  queryKey: [...feedQueryKey, 'topics'],
  queryFn: getFeedTopics,
  staleTime: 60_000,
});
