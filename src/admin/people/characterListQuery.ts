import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { readAdminCharacterRow } from '#core/api/admin/characterList.ts';
import { listOf, shape } from '#core/lib/shape.ts';

export const useAdminCharacters = adminQuery(
  (filters: { q?: string; worldId?: string; ownerId?: string; page?: number; pageSize?: number } = {}) => ({
    key: ['admin', 'characters', filters],
    path: '/api/v1/admin/characters',
    params: filters,
    read: shape({ data: listOf(readAdminCharacterRow) }),
  }),
);
