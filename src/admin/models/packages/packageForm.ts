import { areNumbersValid } from '#admin/frame/widgets/areNumbersValid.ts';
import type { ModelPackage, ModelPackageInput, ModelPackageItemInput } from '#core/api/admin/modelPackages.ts';
import type { ModelChoice, ModelScene } from '#core/api/admin/modelRouting.ts';

type SceneKeys = readonly Pick<ModelScene, 'key'>[];

export const toModelPackageForm = (record: ModelPackage | undefined, scenes: SceneKeys) => ({
  name: record?.name ?? '',
  description: record?.description ?? '',
  priceLabel: record?.priceLabel ?? '',
  inputTokenCreditRatio: record?.inputTokenCreditRatio ?? 1,
  outputTokenCreditRatio: record?.outputTokenCreditRatio ?? 1,
  priceMultiplier: record?.priceMultiplier ?? 1,
  isDefault: record?.isDefault ?? false,
  enabled: record?.enabled ?? true,
  sortOrder: record?.sortOrder ?? 100,
  items: toModelPackageItemDrafts(record, scenes),
});

export type ModelPackageForm = ReturnType<typeof toModelPackageForm>;

export const isValidPackageForm = (form: ModelPackageForm): boolean => form.name.trim() !== '' && areNumbersValid(form);

export const toPackageInput = (form: ModelPackageForm): ModelPackageInput => ({
  name: form.name.trim(),
  description: form.description.trim() || null,
  priceLabel: form.priceLabel.trim() || null,
  inputTokenCreditRatio: form.inputTokenCreditRatio,
  outputTokenCreditRatio: form.outputTokenCreditRatio,
  priceMultiplier: form.priceMultiplier,
  isDefault: form.isDefault,
  enabled: form.enabled,
  sortOrder: Math.trunc(form.sortOrder),
});

export interface ItemDraft extends ModelChoice {
  priceLabel: string;
}

/** By the key of the scene. */
export type ItemDrafts = Record<string, ItemDraft>;

export const EMPTY_ITEM: ItemDraft = { modelRef: '', priceLabel: '', reasoningMode: 'default', reasoningEffort: null };

export const toModelPackageItemDrafts = (record: ModelPackage | undefined, scenes: SceneKeys): ItemDrafts =>
  Object.fromEntries(
    scenes.map(({ key }) => {
      const item = record?.items.find(({ executionTargetKey }) => executionTargetKey === key);
      return [key, item ? { ...item, priceLabel: item.priceLabel ?? '' } : EMPTY_ITEM];
    }),
  );

export const itemsInWords = (drafts: ItemDrafts, scenes: readonly Pick<ModelScene, 'key' | 'name'>[]): string =>
  scenes
    .map(({ key, name }) => {
      const { modelRef, reasoningMode, reasoningEffort, priceLabel } = drafts[key] ?? EMPTY_ITEM;
      const choice = [modelRef, reasoningMode, reasoningEffort, priceLabel].filter(Boolean).join(' · ');
      return `${name}：${modelRef ? choice : '不配置'}`;
    })
    .join('\n');

/** A scene without a model gives no item, but keeps its place among the priorities. */
export const toItemInputs = (drafts: ItemDrafts, scenes: SceneKeys): ModelPackageItemInput[] =>
  scenes.flatMap(({ key }, index) => {
    const { modelRef, reasoningMode, reasoningEffort, priceLabel } = drafts[key] ?? EMPTY_ITEM;
    if (!modelRef) return [];
    return {
      executionTargetKey: key,
      modelRef,
      routingMode: 'primary',
      priority: index + 1,
      reasoningMode,
      reasoningEffort: reasoningMode === 'off' ? null : reasoningEffort,
      priceLabel: priceLabel.trim() || null,
    };
  });
