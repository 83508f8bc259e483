import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import {
  formatCompactCount,
  masonryAspectClass,
  templateCardPreview,
  toDiscoverTemplateCard,
} from './discoverCards.ts';
import { plazaTemplateSearchQuery } from './plazaQueries.ts';

it.each([
  [undefined, '0'],
  ['12', '0'],
  [-5, '0'],
  [9999, '9999'],
  [10_000, '1万'],
  [12_345, '1.2万'],
  [99_999, '10万'],
  [123_456, '12万'],
])('counts are short: %o is %s', (count, label) => {
  expect(formatCompactCount(count)).toBe(label);
});

it('a card keeps its aspect ratio, also where the hash of its id overflows', () => {
  // 99162322 and -2147483648
  expect(['hello', 'polygenelubricants'].map(masonryAspectClass)).toEqual(['aspect-5/6', 'aspect-3/4']);
});

it('a character without a description is introduced by its tagline, on one line', () => {
  const preview = (fields: object) => templateCardPreview(toDiscoverTemplateCard({ id: 'a', name: 'A', ...fields }));
  expect(preview({ description: '', tagline: ' Bakes\n\n bread ' })).toBe('Bakes bread');
  expect(preview({ description: ' ' })).toBe(undefined);
});

it('a search without words asks for nothing', async () => {
  const { sent } = stubBackend(() => ({ templates: [] }));
  const client = new QueryClient();
  for (const q of ['', 'tea']) new QueryObserver(client, plazaTemplateSearchQuery(q)).subscribe(() => {});
  await Promise.resolve();
  expect(sent.map(({ route }) => route)).toEqual(['GET /templates?visibility=public%2Conboarding&q=tea&limit=50']);
});
