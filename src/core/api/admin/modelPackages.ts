import { nonEmptyText, number, text } from '#core/lib/read.ts';
import { flag, listOf, shape } from '#core/lib/shape.ts';
import { modelChoiceFields } from './modelRouting.ts';

const readItem = shape({
  ...modelChoiceFields,
  executionTargetKey: text,
  /** Null takes that of the package. */
  priceLabel: nonEmptyText,
});
export type ModelPackageItem = ReturnType<typeof readItem>;

export interface ModelPackageItemInput extends ModelPackageItem {
  routingMode: 'primary';
  priority: number;
}

export interface ModelPackageInput {
  name: string;
  description: string | null;
  priceLabel: string | null;
  inputTokenCreditRatio: number;
  outputTokenCreditRatio: number;
  priceMultiplier: number;
  isDefault: boolean;
  enabled: boolean;
  sortOrder: number;
}

/** A set of models, one a scene, that users can choose. */
export interface ModelPackage extends ModelPackageInput {
  id: string;
  slug: string;
  updatedAt: string;
  items: readonly ModelPackageItem[];
}

export const readModelPackage = shape<ModelPackage>({
  id: text,
  slug: text,
  name: text,
  description: nonEmptyText,
  priceLabel: nonEmptyText,
  inputTokenCreditRatio: (value) => number(value, 1),
  outputTokenCreditRatio: (value) => number(value, 1),
  priceMultiplier: (value) => number(value, 1),
  isDefault: flag,
  enabled: flag,
  sortOrder: (value) => number(value, 100),
  updatedAt: text,
  items: listOf(readItem),
});
