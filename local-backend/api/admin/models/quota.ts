import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { AgentQuotaPolicy, AgentQuotaUsage } from '#core/api/admin/quota.ts';
import { callsInPeriod, costOf, quotaPolicies, QuotaPolicyFields } from '../../../records/ai/quota.ts';
import { tokensOf } from '../../../records/traces.ts';
import { deleteRecord } from '../../../server/crud.ts';
import { staffRoutes } from '../../../server/router.ts';
import { groupCalls } from './callFigures.ts';

export const quotaRoutes = staffRoutes({
  'GET /v1/admin/quota/policies': (): { items: AgentQuotaPolicy[] } => ({ items: quotaPolicies.all() }),
  'POST /v1/admin/quota/policies': ({ readBody }): AgentQuotaPolicy =>
    quotaPolicies.put({ ...readBody(QuotaPolicyFields), id: randomUUID() }),
  'DELETE /v1/admin/quota/policies/:id': ({ params }) => deleteRecord(quotaPolicies, params.id),

  'GET /v1/admin/quota/summary': ({ readQuery }): { items: AgentQuotaUsage[] } => {
    const { periodKind } = readQuery(v.object({ periodKind: v.optional(QuotaPolicyFields.entries.period, 'day') }));
    return {
      items: groupCalls(callsInPeriod(periodKind), ({ agentName }) => agentName).map(([{ agentName }, group]) => ({
        agentKey: agentName,
        scope: 'global',
        tokensUsed: tokensOf(group),
        callsCount: group.length,
        costCny: costOf(group),
      })),
    };
  },
});
