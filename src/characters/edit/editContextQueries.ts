import { queryOptions } from '@tanstack/react-query';
import { getAgentEditContext } from '#core/api/agents.ts';

export const editContextKey = (characterId: string) => ['agents', characterId, 'edit-context'] as const;

export const editContextQuery = (characterId: string) =>
  queryOptions({
    queryKey: editContextKey(characterId),
    queryFn: () => getAgentEditContext(characterId),
    enabled: characterId !== '',
    staleTime: 30_000,
  });
