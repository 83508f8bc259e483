import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { readAdminCharacterRow } from '#core/api/admin/characterList.ts';
import { listOf, shape } from '#core/lib/shape.ts';

type CharacterFilters = Partial<
  Record<'q' | 'worldId' | 'ownerId' | 'adminType', string> & Record<'page' | 'pageSize', number>
>;

export const useAdminCharacters = adminQuery((filters: CharacterFilters = {}) => ({
  key: ['admin', 'characters', filters],
  path: '/api/v1/admin/characters',
  params: filters,
  searched: filters.q,
  read: shape({ data: listOf(readAdminCharacterRow) }),
}));
