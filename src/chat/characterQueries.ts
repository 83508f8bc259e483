import { queryOptions } from '@tanstack/react-query';
import { getCharacter } from '#core/api/characters.ts';
import { characterQueryKeys } from '#core/query/keys.ts';

export const characterDetailQueryOptions = (characterId: string) =>
  queryOptions({
    queryKey: characterQueryKeys.detail(characterId),
    queryFn: () => getCharacter(characterId),
    enabled: characterId !== '',
    staleTime: 0,
    retry: false,
    refetchOnMount: 'always',
  });
