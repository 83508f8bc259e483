import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { ModelPackage as ModelPackageView } from '#core/api/admin/modelPackages.ts';
import { type ModelPackage, modelPackages } from '../../../records/ai/packages.ts';
import { scenes } from '../../../records/ai/registry.ts';
import { keepIfUnchanged, say } from '../../../server/context.ts';
import { changeRecord, createRecord } from '../../../server/crud.ts';
import { staffRoutes } from '../../../server/router.ts';
import { nonEmptyText, wholeNumber } from '../../../server/schemas.ts';
import { modelChoiceFields } from './modelChoice.ts';

const ratio = v.pipe(v.number(), v.finite(), v.minValue(0));

const PackageFields = v.object({
  name: nonEmptyText('套餐名称不能为空'),
  description: v.nullable(v.string()),
  priceLabel: v.nullable(v.string()),
  inputTokenCreditRatio: ratio,
  outputTokenCreditRatio: ratio,
  priceMultiplier: ratio,
  isDefault: v.boolean(),
  enabled: v.boolean(),
  sortOrder: wholeNumber,
});

const Item = v.object({
  ...modelChoiceFields,
  executionTargetKey: v.pipe(
    v.string(),
    v.check((key) => scenes.get(key)?.configurableInUserSettings === true, '用户不能为这个场景选择套餐'),
  ),
  priceLabel: v.nullish(v.string(), null),
});

const Items = v.pipe(
  v.array(Item),
  v.check(
    (items) => new Set(items.map((item) => item.executionTargetKey)).size === items.length,
    '每个场景只能有一个模型',
  ),
);

const packageView = ({ name, description, priceLabel, ...fields }: ModelPackage): ModelPackageView => ({
  ...fields,
  name: say(name),
  description: description && say(description),
  priceLabel: priceLabel && say(priceLabel),
});

function newSlug(name: string): string {
  const words = name.toLowerCase().match(/[a-z0-9]+/g) ?? ['package'];
  return `${words.join('-').slice(0, 40)}-${randomUUID().slice(0, 6)}`;
}

/** There is one default at most: the package that was last saved as such. */
function demoteOtherDefaults(saved: ModelPackage): void {
  if (!saved.isDefault) return;
  const others = modelPackages.all().filter(({ id, isDefault }) => isDefault && id !== saved.id);
  for (const { id } of others) changeRecord(modelPackages, id, { isDefault: false });
}

export const packageRoutes = staffRoutes({
  'GET /v1/admin/model-packages': (): { data: ModelPackageView[] } => ({
    data: modelPackages
      .all()
      .toSorted((a, b) => a.sortOrder - b.sortOrder)
      .map(packageView),
  }),

  'POST /v1/admin/model-packages': ({ readBody }): ModelPackageView => {
    const fields = readBody(PackageFields);
    const saved = createRecord(modelPackages, { ...fields, slug: newSlug(fields.name), vipRequired: false, items: [] });
    demoteOtherDefaults(saved);
    return packageView(saved);
  },

  'PATCH /v1/admin/model-packages/:id': ({ params, readBody }): ModelPackageView => {
    const stored = modelPackages.need(params.id);
    const fields = { ...packageView(stored), ...readBody(v.partial(PackageFields)) };
    const saved = changeRecord(modelPackages, stored.id, {
      ...fields,
      name: keepIfUnchanged(stored.name, fields.name),
      description: keepIfUnchanged(stored.description, fields.description),
      priceLabel: keepIfUnchanged(stored.priceLabel, fields.priceLabel),
    });
    demoteOtherDefaults(saved);
    return packageView(saved);
  },

  'PUT /v1/admin/model-packages/:id/items': ({ params, readBody }): ModelPackageView =>
    packageView(changeRecord(modelPackages, params.id, readBody(v.object({ items: Items })))),
});
