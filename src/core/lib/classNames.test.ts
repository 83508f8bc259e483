import { twMerge } from 'tailwind-merge';
import { expect, it } from 'vitest';
import { mergeClassNames } from './classNames.ts';

const sources = import.meta.glob<string>(['/src/**/*.{ts,tsx}', '!/src/**/*.test.*', '!/src/{core,shell/i18n}/**'], {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** Every utility in the application's code, without its variants. The package takes some long shadows for colours. */
function findUtilities(): string[] {
  const words = Object.values(sources).flatMap((source) => source.split(/[\s'"`]+/));
  const utilities = words
    .filter((word) => /^[a-z@-][^{}<>;=]*$/.test(word) && !word.includes('shadow-['))
    .map((word) => word.replace(/^([^:[]*(\[[^\]]*\][^:[]*)?:)+/, ''));
  return [...new Set(utilities)].filter((word) => word && twMerge(word, word) === word);
}

/** The same utility twice does no harm. */
const kept = (merged: string) => [...new Set(merged.split(' '))].toSorted().join(' ');

it('merges the utilities in use as the whole package does: a missing one belongs into the table', () => {
  const utilities = findUtilities();
  expect(utilities.length).toBeGreaterThan(500);
  const oneOfEach = twMerge(utilities);
  const pairs = (one: string) => [`${oneOfEach} ${one}`, `${one} ${oneOfEach}`];
  const differing = utilities.filter((one) =>
    pairs(one).some((pair) => kept(mergeClassNames(pair)) !== kept(twMerge(pair))),
  );
  expect(differing).toEqual([]);
});
