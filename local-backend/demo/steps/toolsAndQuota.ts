import * as v from 'valibot';
import { quotaPolicies, QuotaPolicyFields } from '../../records/ai/quota.ts';
import { TOOL_POLICY_ID, toolPolicy, tools, ToolSettings, ToolThresholds } from '../../records/ai/tools.ts';
import { anyObject } from '../../server/schemas.ts';
import { demoList, demoTime, demoValue } from '../read.ts';

const Tool = v.object({
  ...ToolSettings.entries,
  name: v.string(),
  source: v.string(),
  description: v.string(),
  inputSchema: anyObject,
});
const Thresholds = v.object({ ...ToolThresholds.entries, updatedAt: demoTime });
const QuotaPolicy = v.object({ ...QuotaPolicyFields.entries, id: v.string() });

export function loadToolsAndQuota(): void {
  for (const tool of demoList('models', 'tools', Tool)) tools.put({ ...tool, id: tool.name });
  toolPolicy.put({ ...demoValue('models', 'toolPolicy', Thresholds), id: TOOL_POLICY_ID });
  for (const policy of demoList('models', 'quotaPolicies', QuotaPolicy)) quotaPolicies.put(policy);
}
