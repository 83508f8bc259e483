import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query';
import { getOwnAgents } from '#core/api/agents.ts';
import { getMoments } from '#core/api/feed.ts';
import { communityQueryKeys, postCreateQueryKeys } from '#core/query/keys.ts';

/** What the backend calls each feed. */
const momentsFeedTypeParam = { all: 'all', daily: 'world_log', following: 'following' } as const;

export const momentsFeedQueryOptions = (type: keyof typeof momentsFeedTypeParam) =>
  infiniteQueryOptions({
    queryKey: communityQueryKeys.momentsFeed(type),
    queryFn: ({ pageParam: before }) => getMoments({ type: momentsFeedTypeParam[type], before }),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ moments, hasMore }) => (hasMore === false ? undefined : moments.at(-1)?.createdAt),
    staleTime: 15_000,
  });

export const allMomentsFeedQuery = momentsFeedQueryOptions('all');
export const dailyMomentsFeedQuery = momentsFeedQueryOptions('daily');

/** The characters in whose name the user can post. */
export const postCreateAgentsQuery = queryOptions({
  queryKey: postCreateQueryKeys.agents(),
  queryFn: getOwnAgents,
  staleTime: 30_000,
});
