import type { FetchInfiniteQueryOptions, FetchQueryOptions, QueryClient, QueryKey } from '@tanstack/react-query';
import { matchRoutes } from 'react-router';
import { characterDetailQueryOptions } from '#chat/characterQueries.ts';
import { sleep } from '#core/lib/async.ts';
import { untilQuiet } from '#core/lib/quiet.ts';
import { conversationsQueryOptions } from '#core/messages/conversationsQuery.ts';
import { groupDetailQueryOptions, groupMembersQueryOptions, prefetchMessages } from '#core/messages/queries.ts';
import { apiConfigsQuery, modelPackagesQuery } from '#profile/apiConfigQueries.ts';
import { deskLayoutQuery } from '#profile/deskLayoutQuery.ts';
import { agentsQuery, profileQuery } from '#shell/ownUser.ts';
import { allMomentsFeedQuery, dailyMomentsFeedQuery, postCreateAgentsQuery } from '#social/feed/momentsQueries.ts';

/*
 * Fills the cache with what the screens will read, by the very query objects that the screens use. Nothing that is
 * there already is loaded again, however old: the screens see to that. Failures are the screens' matter too.
 */

const WAVE_GAP_MS = 120;
const nextWave = () => sleep(WAVE_GAP_MS).then(() => untilQuiet());

const isQueryLoaded = (client: QueryClient, queryKey: QueryKey) => client.getQueryState(queryKey)?.status === 'success';

async function prefetchIfMissing<T, E, D, K extends QueryKey>(
  client: QueryClient,
  query: FetchQueryOptions<T, E, D, K>,
): Promise<void> {
  if (!isQueryLoaded(client, query.queryKey)) await client.prefetchQuery(query);
}

/** The first page of a list that goes on. */
async function prefetchInfiniteIfMissing<T, E, D, K extends QueryKey, P>(
  client: QueryClient,
  query: FetchInfiniteQueryOptions<T, E, D, K, P>,
): Promise<void> {
  if (!isQueryLoaded(client, query.queryKey)) await client.prefetchInfiniteQuery(query);
}

const prefetchCoreData = (client: QueryClient, { includeConversations = true } = {}) =>
  Promise.all([
    prefetchIfMissing(client, profileQuery),
    prefetchIfMissing(client, deskLayoutQuery),
    prefetchIfMissing(client, agentsQuery),
    prefetchInfiniteIfMissing(client, allMomentsFeedQuery),
    includeConversations && prefetchIfMissing(client, conversationsQueryOptions),
  ]);

const prefetchModelSettings = (client: QueryClient) =>
  Promise.all([prefetchIfMissing(client, apiConfigsQuery), prefetchIfMissing(client, modelPackagesQuery)]);

const characterPages = [{ path: '/agents/:id/*' }, { path: '/character/:id/*' }];
const characterIdFromPath = (pathname: string) => matchRoutes(characterPages, pathname)?.[0]?.params.id;

/** What the page of a path reads first. */
export async function prefetchRouteData(client: QueryClient, pathname: string): Promise<void> {
  const isMessages = pathname.startsWith('/messages');
  const isFeed = pathname === '/posts' || pathname === '/moments';
  const characterId = characterIdFromPath(pathname);
  // The messages page loads its list itself.
  await prefetchCoreData(client, { includeConversations: !isMessages });
  await Promise.all([
    (isMessages || isFeed) && prefetchInfiniteIfMissing(client, dailyMomentsFeedQuery),
    isFeed && prefetchIfMissing(client, postCreateAgentsQuery),
    pathname === '/api-config' && prefetchModelSettings(client),
    characterId && prefetchIfMissing(client, characterDetailQueryOptions(characterId)),
  ]);
}

/** What the user will probably open next, in waves that leave the first screen its bandwidth. */
export async function warmUpAfterLogin(client: QueryClient): Promise<void> {
  await prefetchCoreData(client);
  await nextWave();
  await Promise.all([prefetchInfiniteIfMissing(client, dailyMomentsFeedQuery), prefetchModelSettings(client)]);
  await nextWave();

  const agents = client.getQueryData(agentsQuery.queryKey)?.data ?? [];
  const conversations = client.getQueryData(conversationsQueryOptions.queryKey) ?? [];
  await Promise.all([
    ...agents.slice(0, 3).map(({ id }) => prefetchIfMissing(client, characterDetailQueryOptions(id))),
    ...conversations
      .slice(0, 4)
      .flatMap(({ id, type }) => [
        prefetchMessages(client, id),
        type === 'group' && prefetchIfMissing(client, groupDetailQueryOptions(id)),
        type === 'group' && prefetchIfMissing(client, groupMembersQueryOptions(id)),
      ]),
  ]);
}
