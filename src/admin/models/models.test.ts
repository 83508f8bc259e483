import { expect, test } from 'vitest';
import { readModelOption, readProviderModel } from '#core/api/admin/modelProviders.ts';
import { listOf, required } from '#core/lib/shape.ts';
import { collectInstanceModalities, filterCatalogModels, filterRoutingModelInstances } from './modelFilters.ts';
import { formatPricingSummary, formatRateLimitSummary } from './modelFormats.ts';

const model = (fields: object) => required(readProviderModel)({ id: 'm', modelId: 'm', ...fields });
const anyModality = { search: '', inputModality: 'all', outputModality: '' };

test.each([
  [{ search: '  ' }, ['bare', 'seeing']],
  [{ search: ' PLANNING ' }, ['seeing']],
  [{ status: 'disabled' }, ['bare']],
  [{ source: 'manual', status: 'enabled' }, []],
  [{ inputModality: 'image' }, ['seeing']],
  [{ outputModality: 'image' }, []],
] as const)('the catalog filtered by %o shows %o', (filter, ids) => {
  const metadata = { taskTypes: ['planning'], inputModalities: ['image'] };
  const catalog = [
    model({ id: 'bare', source: 'manual', commercials: null }),
    model({ id: 'seeing', source: 'fetched', enabled: true, commercials: { metadata } }),
  ];
  const shown = filterCatalogModels(catalog, { ...anyModality, source: 'all', status: 'all', ...filter });
  expect(shown.map(({ id }) => id)).toEqual(ids);
});

test('the picker offers the models that meet every need of a scene', () => {
  const options = listOf(readModelOption)([
    { id: 'by-key', provider: 'p', capabilityKeys: ['tools'], inputModalities: ['text', 'image', 'Audio'] },
    { id: 'by-action', provider: 'p', supportedActions: ['tools'], inputModalities: ['image', 'text'] },
    { id: 'blind', provider: 'p', capabilityKeys: ['tools'], inputModalities: ['text'] },
    { id: 'no-tools', provider: 'p', inputModalities: ['text', 'image'] },
  ]);
  const needs = { requiredCapabilities: ['tools'], scopeInputModalities: ['text', 'image'], scopeOutputModalities: [] };
  const offered = filterRoutingModelInstances(options, { ...anyModality, ...needs });
  expect(offered.map(({ id }) => id)).toEqual(['by-key', 'by-action']);
  expect(collectInstanceModalities(options).inputModalities).toEqual(['Audio', 'image', 'text']);
});

test.each([
  [[], '待补充'],
  [[{ inputPrice: '0.30', outputPrice: 0 }], 'in 0.30'],
  [[{ inputPrice: 2, outputPrice: 8 }, { inputPrice: 1 }], 'in 2 / out 8'],
  [[{ unitPrice: 0.12, currency: 'CNY', unit: '张' }], '0.12 CNY/张'],
  [[{ notes: '' }], ''],
])('the prices %j read "%s"', (pricing, summary) => {
  expect(formatPricingSummary(model({ commercials: { pricing } }))).toBe(summary);
});

test.each([
  [[], '待补充'],
  [[{ concurrentRequests: 5, tokensPerMinute: 0, requestsPerMinute: 60 }], '60 RPM / 并发 5'],
  [[{ requestsPerDay: 0, notes: '' }], '动态限流'],
])('the rate limits %j read "%s"', (rateLimits, summary) => {
  expect(formatRateLimitSummary(model({ commercials: { rateLimits } }))).toBe(summary);
});
