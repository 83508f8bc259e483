import * as v from 'valibot';
import { modelRefOf, models } from '../../../records/ai/providers.ts';

/** The fields of a rule or a package's item. A model that is switched off may stay in them: it is passed over. */
export const modelChoiceFields = {
  modelRef: v.pipe(
    v.string(),
    v.check((modelRef) => models.all().map(modelRefOf).includes(modelRef), '没有这个模型'),
  ),
  reasoningMode: v.optional(v.picklist(['default', 'on', 'off']), 'default'),
  reasoningEffort: v.nullish(v.picklist(['low', 'medium', 'high']), null),
};
