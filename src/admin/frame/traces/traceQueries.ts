import { readLlmTraceDetail } from '#core/api/admin/traces.ts';
import { adminQuery, endpoint, SHORT_GC_TIME_MS } from '../data/adminQuery.ts';

export const useAdminLlmTrace = adminQuery((id: string | null) => ({
  key: ['admin', 'llm-traces', 'detail', id],
  path: endpoint`/v1/admin/llm-traces/${id}`,
  read: readLlmTraceDetail,
  gcTime: SHORT_GC_TIME_MS,
}));
