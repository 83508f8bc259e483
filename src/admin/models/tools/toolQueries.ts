import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import {
  type AdminToolRecord,
  readAdminTool,
  readAdminToolList,
  readToolInjectionPolicy,
  type ToolInjectionPolicy,
} from '#core/api/admin/tools.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { readRequired } from '#core/lib/read.ts';
import { inField } from '#core/lib/shape.ts';

const policyKey = ['admin', 'tools', 'policy'] as const;
const policyPath = '/api/v1/admin/tools/policy';

export const useAdminTools = adminQuery((filters: { q?: string; category?: string; enabled?: boolean }) => ({
  key: ['admin', 'tools', filters],
  path: '/api/v1/admin/tools',
  params: filters,
  searched: filters.q,
  read: readAdminToolList,
}));

export const useAdminTool = adminQuery((name: string) => ({
  key: ['admin', 'tools', 'detail', name],
  path: endpoint`/api/v1/admin/tools/${name}`,
  read: inField('item', (item) => readRequired(item, readAdminTool)),
}));

export const useAdminToolPolicy = adminQuery(() => ({
  key: policyKey,
  path: policyPath,
  read: readToolInjectionPolicy,
}));

export const useUpdateAdminTool = adminMutation({
  send: ({ name, data }: { name: string; data: Partial<AdminToolRecord> }) =>
    api.patch(apiPath`/api/v1/admin/tools/${name}`, data),
  invalidates: [['admin', 'tools']],
  awaitsRefetch: true,
});

export const useUpdateAdminToolPolicy = adminMutation({
  send: (thresholds: Omit<ToolInjectionPolicy, 'updatedAt'>) => api.put(policyPath, thresholds),
  invalidates: [policyKey],
  awaitsRefetch: true,
});
