import { queryOptions } from '@tanstack/react-query';
import { getDiscoverableTemplates } from '#core/api/agents.ts';
import { characterQueryKeys } from '#core/query/keys.ts';

export const marketTemplatesQuery = (search: string, category?: string) =>
  queryOptions({
    queryKey: [...characterQueryKeys.marketTemplates(), 'market', { q: search || undefined, category }],
    queryFn: async () =>
      (await getDiscoverableTemplates({ visibility: 'public', limit: 20, q: search.trim(), category })).templates,
    staleTime: 30_000,
  });
