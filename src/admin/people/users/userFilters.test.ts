import { expect, it, onTestFinished, vi } from 'vitest';
import { coerceFilterValue, parseAdminFilterState, serializeAdminFilterState } from '../filters/filterState.ts';
import { mapUserFilterTokens, USER_FILTER_FIELDS } from './userFilters.ts';

type StoredToken = [field: string, operator: string, value: unknown];

const stored = (tokens: StoredToken[]) => JSON.stringify({ t: tokens.map(([f, o, v]) => ({ f, o, v })) });
const filtersOf = (...tokens: StoredToken[]) =>
  mapUserFilterTokens(parseAdminFilterState(stored(tokens), USER_FILTER_FIELDS));
const march = (day: number, ...time: number[]) => new Date(2026, 2, day, ...time).toISOString();

it.each<[...StoredToken, object]>([
  ['q', 'eq', ' ning ', { q: 'ning' }],
  ['status', 'neq', 'ACTIVE', { status: 'SUSPENDED' }],
  ['status', 'in', ['ACTIVE', 'SUSPENDED'], {}],
  ['online', 'neq', 'true', { online: false }],
  ['wechat', 'in', ['true'], { wechatActive: true }],
  ['role', 'neq', 'USER', {}],
  ['role', 'in', ['USER', 'ADMIN'], {}],
  ['tokens', 'gt', '0', { minTokens: 1 }],
  ['tokens', 'gte', '0', { minTokens: 0 }],
  ['tokens', 'lt', '10', { maxTokens: 9 }],
  ['tokens', 'lte', '10', { maxTokens: 10 }],
  ['tokens', 'eq', '100', { minTokens: 100, maxTokens: 100 }],
  ['tokens', 'between', ['100', '500'], { minTokens: 100, maxTokens: 500 }],
  ['tokens', 'between', ['100', ''], {}],
  ['created', 'gte', '2026-03-07', { createdAfter: march(7) }],
  ['created', 'lte', '2026-03-07', { createdBefore: march(7, 23, 59, 59) }],
  ['lastActive', 'between', ['2026-03-01', 'soon'], { lastActiveAfter: march(1) }],
  ['created', 'within_days', '0', {}],
  ['created', 'within_days', '1e30', {}],
])('the filter %s %s %j sends %j', (field, operator, value, filters) => {
  expect(filtersOf([field, operator, value])).toEqual(filters);
});

it('counts days back from now', () => {
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-03-08T10:00:00Z'));
  onTestFinished(() => now.mockRestore());
  expect(filtersOf(['created', 'within_days', '7'])).toEqual({ createdAfter: '2026-03-01T10:00:00.000Z' });
});

it('lets a later token overwrite only what it sets', () => {
  const filters = filtersOf(
    ['status', 'eq', 'ACTIVE'],
    ['tokens', 'gte', '5'],
    ['status', 'eq', 'SUSPENDED'],
    ['tokens', 'lte', '9'],
  );
  expect(filters).toEqual({ status: 'SUSPENDED', minTokens: 5, maxTokens: 9 });
});

it.each([
  ['not json', ''],
  ['null', ''],
  ['{"t":7,"g":"nothing"}', ''],
  ['{"g":"role"}', '{"t":[],"g":"role"}'],
  [
    stored([
      ['status', 'gt', 'ACTIVE'],
      ['age', 'eq', '1'],
      ['q', 'eq', [1]],
      ['q', 'eq', 'a'],
    ]),
    stored([['q', 'eq', 'a']]),
  ],
])('of %s keeps %j', (text, kept) => {
  expect(serializeAdminFilterState(parseAdminFilterState(text, USER_FILTER_FIELDS), USER_FILTER_FIELDS)).toBe(kept);
});

it('reshapes a value for another operator', () => {
  expect(coerceFilterValue('gt', ['1', '2'])).toBe('1');
  expect(coerceFilterValue('in', 'ACTIVE')).toEqual(['ACTIVE']);
  expect(coerceFilterValue('in', '')).toEqual([]);
  expect(coerceFilterValue('between', '1')).toEqual(['1', '']);
});
