import type { FetchQueryOptions, QueryKey } from '@tanstack/react-query';
import { queryClient } from './client.ts';

/**
 * Fetches now, whatever is cached. A running request is cancelled, since its answer may be from before the change that
 * the caller wants to see; whoever awaits it gets this answer. Only one retry: the user is waiting.
 */
export function fetchLatest<Answer, Data, Key extends QueryKey>(
  query: FetchQueryOptions<Answer, Error, Data, Key>,
): Promise<Data> {
  // Not awaited: only a request that starts at once also answers those who wait for the cancelled one.
  void queryClient.cancelQueries({ queryKey: query.queryKey, exact: true }, { silent: true });
  return queryClient.fetchQuery({ ...query, staleTime: 0, retry: 1 });
}
