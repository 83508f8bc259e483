import { expect, test } from 'vitest';
import { readModelPackage } from '#core/api/admin/modelPackages.ts';
import { toItemInputs, toModelPackageForm, toModelPackageItemDrafts, toPackageInput } from './packageForm.ts';
import { multiplierLine } from './packagePrices.ts';

const record = (fields: object) => readModelPackage({ id: 'own', ...fields });
const form = { ...toModelPackageForm(undefined, []), name: ' 家常 ' };

test('what was typed is tidied for the request', () => {
  const input = toPackageInput({ ...form, sortOrder: 12.7, priceLabel: ' ' });
  expect(input).toMatchObject({ name: '家常', sortOrder: 12, priceLabel: null });
});

test('items are sent for the scenes shown, by their places', () => {
  const scenes = [{ key: 'first' }, { key: 'second' }, { key: 'third' }];
  const items = [
    { executionTargetKey: 'third', modelRef: 'p/gone', reasoningMode: 'off', reasoningEffort: 'high' },
    { executionTargetKey: 'hidden', modelRef: 'p/b' },
    { executionTargetKey: 'first', modelRef: 'p/a', reasoningEffort: 'low', priceLabel: '免费' },
  ];
  expect(toItemInputs(toModelPackageItemDrafts(record({ items }), scenes), scenes)).toMatchObject([
    { executionTargetKey: 'first', modelRef: 'p/a', priority: 1, reasoningEffort: 'low', priceLabel: '免费' },
    { executionTargetKey: 'third', modelRef: 'p/gone', priority: 3, reasoningEffort: null, priceLabel: null },
  ]);
});

test('a multiplier is compared with a default that is above 0', () => {
  const own = record({ priceMultiplier: 6 });
  const baseline = (priceMultiplier: number) => record({ id: 'default', isDefault: true, priceMultiplier });
  expect(multiplierLine(own, baseline(2))).toBe('价格乘数 x6 · 较默认 x3');
  expect(multiplierLine(own, baseline(0))).toBe('价格乘数 x6');
  expect(multiplierLine(baseline(0), baseline(0))).toBe('价格乘数 x0 · 默认基准');
});
