import { queryOptions, skipToken } from '@tanstack/react-query';
import { getCharacter, getCharacterWechatBinding } from '#core/api/characters.ts';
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

/** The link that brings a character into the user's WeChat, if there is one. Callers say how fresh it must be. */
export const characterWechatBindingQuery = (characterId: string | null | undefined) =>
  queryOptions({
    queryKey: characterQueryKeys.wechatBinding(characterId ?? ''),
    queryFn: characterId ? async () => (await getCharacterWechatBinding(characterId)).wechatBinding ?? null : skipToken,
  });
