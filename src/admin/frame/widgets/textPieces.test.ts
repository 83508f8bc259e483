import { expect, test } from 'vitest';
import { splitIntoPieces } from './textPieces.ts';

test.each([
  ['ab\ncd\nef', ['ab\n', 'cd\n', 'ef']],
  ['abcdefghi', ['abcd', 'efgh', 'i']],
  ['abc😀d', ['abc', '😀d']],
])('%j is cut after line breaks, else anywhere but within an emoji', (text, pieces) => {
  expect(splitIntoPieces(text, 4)).toEqual(pieces);
});
