import { infiniteQueryOptions, useInfiniteQuery } from '@tanstack/react-query';
import { getDiscoverableTemplates } from '#core/api/agents.ts';
import { onboardingQueryKeys } from '#core/query/keys.ts';

export const TEMPLATES_PER_PAGE = 20;

/** The characters that the service offers to new people, each once. */
export const discoverTemplatesQuery = infiniteQueryOptions({
  queryKey: [...onboardingQueryKeys.all, 'discover-templates'],
  queryFn: ({ pageParam: cursor }) =>
    getDiscoverableTemplates({ visibility: 'onboarding', limit: TEMPLATES_PER_PAGE, cursor }),
  initialPageParam: undefined as string | undefined,
  getNextPageParam: ({ nextCursor }) => nextCursor ?? undefined,
  staleTime: 60_000,
  select: ({ pages }) => {
    const templates = pages.flatMap((page) => page.templates);
    return templates.filter(({ id }, index) => templates.findIndex((other) => other.id === id) === index);
  },
});

export const useOnboardingDiscoverTemplates = () => useInfiniteQuery(discoverTemplatesQuery);
