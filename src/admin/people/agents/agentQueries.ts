import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, unlessAll } from '#admin/frame/data/adminQuery.ts';
import { readPagedList } from '#admin/frame/data/readPagedList.ts';
import { type AdminCharacterAgent, readAdminCharacterAgent } from '#core/api/admin/characterAgents.ts';
import { synthesizeVoice } from '#core/api/voice.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { ADMIN_CHARACTER_KEYS } from '../characterForm/characterKeys.ts';

type AgentFilters = { q: string; filter: string; ownerUserId: string; page: number; pageSize: number };

export const useAdminCharacterAgents = adminQuery((filters: AgentFilters) => ({
  key: ['admin', 'character-agents', 'list', filters],
  path: '/api/v1/admin/character-agents',
  params: { ...filters, filter: unlessAll(filters.filter) },
  searched: filters.q,
  read: readPagedList(readAdminCharacterAgent),
}));

export const useUpdateAdminCharacterAgent = adminMutation({
  send: ({ id, ...fields }: Partial<AdminCharacterAgent> & { id: string }) =>
    api.patch(apiPath`/api/v1/admin/character-agents/${id}`, fields),
  invalidates: ADMIN_CHARACTER_KEYS,
  awaitsRefetch: true,
});

export const useArchiveAdminCharacterAgent = adminMutation({
  send: (id: string) => api.delete(apiPath`/api/v1/admin/character-agents/${id}`),
  invalidates: ADMIN_CHARACTER_KEYS,
});

export const useSynthesizeVoice = adminMutation({ send: synthesizeVoice });
