import { adminMutation, unlessToasted } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { deleteRecord } from '#admin/frame/data/deleteRecord.ts';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { type AgentQuotaPolicy, readAgentQuotaPolicy, readAgentQuotaUsage } from '#core/api/admin/quota.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { inField, listOf } from '#core/lib/shape.ts';

const policiesKey = ['admin', 'agent-quota', 'policies'] as const;

export const useAdminQuotaPolicies = adminQuery(
  (filters: { agentKey?: string; scope?: string; enabled?: boolean } = {}) => ({
    key: [...policiesKey, filters],
    path: '/api/v1/admin/quota/policies',
    params: filters,
    read: inField('items', listOf(readAgentQuotaPolicy)),
  }),
);

export const useAdminQuotaSummary = adminQuery((params: { periodKind: string }) => ({
  key: ['admin', 'agent-quota', 'summary', params],
  path: '/api/v1/admin/quota/summary',
  params,
  read: inField('items', listOf(readAgentQuotaUsage)),
}));

export const useCreateAdminQuotaPolicy = adminMutation({
  send: (policy: Omit<AgentQuotaPolicy, 'id'>) => api.post('/api/v1/admin/quota/policies', policy),
  invalidates: [policiesKey],
});

export const useDeleteAdminQuotaPolicy = adminMutation({
  send: (id: string) => deleteRecord(apiPath`/api/v1/admin/quota/policies/${id}`),
  invalidates: [policiesKey],
  errorText: unlessToasted((error) => reasonOf(error, '删除失败')),
});
