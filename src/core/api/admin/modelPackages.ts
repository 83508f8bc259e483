import { nonEmptyText, hasTexts, type Loose, number, readList, text } from '#core/lib/read.ts';
import { type ModelChoice, readModelChoice } from './modelRouting.ts';

export interface ModelPackageItem extends ModelChoice {
  executionTargetKey: string;
  /** Null takes that of the package. */
  priceLabel: string | null;
}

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

const readItem = (raw: Loose): ModelPackageItem => ({
  ...readModelChoice(raw),
  executionTargetKey: text(raw['executionTargetKey']),
  priceLabel: nonEmptyText(raw['priceLabel']),
});

export function readModelPackage(raw: Loose): ModelPackage | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    id: raw.id,
    slug: text(raw['slug']),
    name: text(raw['name']),
    description: nonEmptyText(raw['description']),
    priceLabel: nonEmptyText(raw['priceLabel']),
    inputTokenCreditRatio: number(raw['inputTokenCreditRatio'], 1),
    outputTokenCreditRatio: number(raw['outputTokenCreditRatio'], 1),
    priceMultiplier: number(raw['priceMultiplier'], 1),
    isDefault: raw['isDefault'] === true,
    enabled: raw['enabled'] === true,
    sortOrder: number(raw['sortOrder'], 100),
    updatedAt: text(raw['updatedAt']),
    items: readList(raw['items'], readItem),
  };
}
