import * as v from 'valibot';
import type { AdminToolRecord, ToolInjectionPolicy } from '#core/api/admin/tools.ts';
import { integer, wholeNumber } from '../../server/schemas.ts';
import { collection } from '../../server/store.ts';

export const ToolSettings = v.object({
  category: v.string(),
  summary: v.string(),
  whenToUse: v.string(),
  whenNotToUse: v.string(),
  priority: integer,
  enabled: v.boolean(),
});

export const ToolThresholds = v.object({
  directInjectionMax: wholeNumber,
  hybridInjectionMax: wholeNumber,
  hybridDirectToolLimit: wholeNumber,
  layeredDirectToolLimit: wholeNumber,
});

/** A tool's id is its name. */
export const tools = collection<AdminToolRecord & { id: string }>('tools');

export const TOOL_POLICY_ID = 'policy';
export const toolPolicy = collection<ToolInjectionPolicy & { id: typeof TOOL_POLICY_ID }>('tool-policy');
