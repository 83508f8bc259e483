import type { FetchQueryOptions, QueryClient, QueryKey } from '@tanstack/react-query';
import { matchRoutes } from 'react-router';
import { characterDetailQueryOptions } from '#chat/characterQueries.ts';
import { sleep } from '#core/lib/async.ts';
import {
  conversationsQueryOptions,
  groupDetailQueryOptions,
  groupMembersQueryOptions,
  messagesQueryOptions,
} from '#core/messages/queries.ts';
import { apiConfigsQuery, modelPackagesQuery } from '#profile/apiConfigQueries.ts';
import { agentsQuery, profileQuery } from '#shell/ownUser.ts';

/*
 * Fills the cache with what the screens will read, by the very query objects that the screens use. Nothing that is
 * there already is loaded again, however old: the screens see to that. Failures are the screens' matter too.
 */

const WAVE_GAP_MS = 120;

async function prefetchIfMissing<T, E, D, K extends QueryKey>(
  client: QueryClient,
  query: FetchQueryOptions<T, E, D, K>,
): Promise<void> {
  if (client.getQueryState(query.queryKey)?.status !== 'success') await client.prefetchQuery(query);
}

const prefetchCoreData = (client: QueryClient, { includeConversations = true } = {}) =>
  Promise.all([
    prefetchIfMissing(client, profileQuery),
    prefetchIfMissing(client, agentsQuery),
    includeConversations && prefetchIfMissing(client, conversationsQueryOptions),
  ]);

const prefetchModelSettings = (client: QueryClient) =>
  Promise.all([prefetchIfMissing(client, apiConfigsQuery), prefetchIfMissing(client, modelPackagesQuery)]);

const characterPages = [{ path: '/agents/:id/*' }, { path: '/character/:id/*' }];
const characterIdFromPath = (pathname: string) => matchRoutes(characterPages, pathname)?.[0]?.params.id;

/** What the page of a path reads first. */
export async function prefetchRouteData(client: QueryClient, pathname: string): Promise<void> {
  // The messages page loads its list itself.
  await prefetchCoreData(client, { includeConversations: !pathname.startsWith('/messages') });
  if (pathname === '/api-config') await prefetchModelSettings(client);
  const characterId = characterIdFromPath(pathname);
  if (characterId) await prefetchIfMissing(client, characterDetailQueryOptions(characterId));
}

/** What the user will probably open next, in waves that leave the first screen its bandwidth. */
export async function warmUpAfterLogin(client: QueryClient): Promise<void> {
  await prefetchCoreData(client);
  await sleep(WAVE_GAP_MS);
  await prefetchModelSettings(client);
  await sleep(WAVE_GAP_MS);

  const agents = client.getQueryData(agentsQuery.queryKey)?.data ?? [];
  const conversations = client.getQueryData(conversationsQueryOptions.queryKey) ?? [];
  await Promise.all([
    ...agents.slice(0, 3).map(({ id }) => prefetchIfMissing(client, characterDetailQueryOptions(id))),
    ...conversations
      .slice(0, 4)
      .flatMap(({ id, type }) => [
        prefetchIfMissing(client, messagesQueryOptions(id)),
        type === 'group' && prefetchIfMissing(client, groupDetailQueryOptions(id)),
        type === 'group' && prefetchIfMissing(client, groupMembersQueryOptions(id)),
      ]),
  ]);
}
