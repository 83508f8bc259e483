import * as v from 'valibot';
import type { AdminToolList, AdminToolRecord, ToolInjectionPolicy } from '#core/api/admin/tools.ts';
import { TOOL_POLICY_ID, toolPolicy, tools, ToolSettings, ToolThresholds } from '../../../records/ai/tools.ts';
import { timeText } from '../../../server/context.ts';
import { includesSearch, matchesFilter } from '../../../server/lists.ts';
import { staffRoutes } from '../../../server/router.ts';
import { queryFlag } from '../../../server/schemas.ts';

const Filters = v.object({
  q: v.optional(v.string()),
  category: v.optional(v.string()),
  enabled: v.optional(queryFlag),
});

export const toolRoutes = staffRoutes({
  'GET /v1/admin/tools': ({ readQuery }): AdminToolList => {
    const { q, category, enabled } = readQuery(Filters);
    const all = tools.all().toSorted((a, b) => a.priority - b.priority);
    return {
      items: all
        .filter((tool) => matchesFilter(category, tool.category) && matchesFilter(enabled, tool.enabled))
        .filter((tool) => includesSearch(q, tool.name, tool.summary, tool.description, tool.whenToUse)),
      summary: {
        total: all.length,
        enabled: all.filter((tool) => tool.enabled).length,
        categories: [...new Set(all.flatMap((tool) => tool.category || []))],
      },
    };
  },
  'GET /v1/admin/tools/:name': ({ params }): { item: AdminToolRecord } => ({ item: tools.need(params.name) }),
  'PATCH /v1/admin/tools/:name': ({ params, readBody }): { item: AdminToolRecord } => ({
    item: tools.patch(params.name, readBody(v.partial(ToolSettings))),
  }),

  'GET /v1/admin/tools/policy': (): ToolInjectionPolicy => toolPolicy.need(TOOL_POLICY_ID),
  'PUT /v1/admin/tools/policy': ({ readBody }): ToolInjectionPolicy =>
    toolPolicy.patch(TOOL_POLICY_ID, { ...readBody(ToolThresholds), updatedAt: timeText() }),
});
