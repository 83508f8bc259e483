import type { InfiniteData, Query } from '@tanstack/react-query';

type GrownList = Query & { state: { data: InfiniteData<unknown> } };

/**
 * Whether a list has grown by scrolling. A refetch asks for all its pages, one by one, so it waits until something is
 * known to have changed.
 */
export const hasGrown = (query: Query): query is GrownList =>
  query.queryType === 'infinite' && (query as GrownList).state.data?.pages.length > 1;

export const keepFirstPage = ({ pages, pageParams }: InfiniteData<unknown>): InfiniteData<unknown> => ({
  pages: pages.slice(0, 1),
  pageParams: pageParams.slice(0, 1),
});
