import type { ModelPackageItem } from '#core/api/admin/modelPackages.ts';
import type { Text } from '../../server/context.ts';
import type { Stamps } from '../../server/crud.ts';
import { collection } from '../../server/store.ts';

/** A set of models, one a scene, that users can choose. */
export interface ModelPackage extends Stamps {
  slug: string;
  name: Text;
  description: Text | null;
  priceLabel: Text | null;
  inputTokenCreditRatio: number;
  outputTokenCreditRatio: number;
  priceMultiplier: number;
  isDefault: boolean;
  vipRequired: boolean;
  enabled: boolean;
  sortOrder: number;
  items: readonly ModelPackageItem[];
}

export const modelPackages = collection<ModelPackage>('model-packages');

/** Under the id of a user: the package that they chose, by scene. */
export const packageSelections = collection<{ id: string; byScene: Readonly<Record<string, string>> }>(
  'model-package-selections',
);

/** What the package that a user chose for a scene has for it, as long as that package is offered. */
export function selectedPackageItem(userId: string, sceneKey: string): ModelPackageItem | undefined {
  const selected = modelPackages.get(packageSelections.get(userId)?.byScene[sceneKey]);
  return selected?.enabled ? selected.items.find((item) => item.executionTargetKey === sceneKey) : undefined;
}
