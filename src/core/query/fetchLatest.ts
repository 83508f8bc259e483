import type { FetchQueryOptions, QueryKey } from '@tanstack/react-query';
import { queryClient } from './client.ts';

/**
 * Asks the service now, whatever is held. A request that is already under way is cancelled and not joined: it may have
 * been answered before the change that this call wants to see. Somebody waits for it, so it is tried only twice.
 */
export async function fetchLatest<Answer, Data, Key extends QueryKey>(
  query: FetchQueryOptions<Answer, Error, Data, Key>,
): Promise<Data> {
  await queryClient.cancelQueries({ queryKey: query.queryKey, exact: true });
  return queryClient.fetchQuery({ ...query, staleTime: 0, retry: 1 });
}
