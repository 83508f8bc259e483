import { queryOptions } from '@tanstack/react-query';
import { deleteCharacter, getCharacters, type OwnCharacter } from '#core/api/characters.ts';
import { ignoreNotFound } from '#core/http/apiError.ts';
import { characterQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { characterListKeys } from '../characterQueries.ts';

export const myCharactersQuery = queryOptions({
  queryKey: characterQueryKeys.list(),
  queryFn: getCharacters,
  staleTime: 30_000,
});

export const deleteCharacterMutation = mutationOptions({
  // After a lost answer it is gone already.
  mutationFn: ({ id }: OwnCharacter) => deleteCharacter(id).catch(ignoreNotFound),
  meta: { invalidates: characterListKeys },
});
