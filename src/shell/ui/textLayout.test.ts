import { beforeAll, expect, test, vi } from 'vitest';
import { clampTextToLines } from './textLayout.ts';

beforeAll(() => {
  // Ten pixels for each character as the eye sees it.
  const segmenter = new Intl.Segmenter();
  const measureText = (text: string) => ({ width: [...segmenter.segment(text)].length * 10 });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({ measureText } as never);
});

test.each([
  { text: '   ', width: 100, lines: 1, gives: ['', 0, false] },
  { text: ' short ', width: 100, lines: 0, gives: ['short', 1, false] },
  { text: 'two  words', width: 100, lines: 1, gives: ['two words', 1, false] },
  { text: 'one two three four', width: 70, lines: 3, gives: ['one two\nthree\nfour', 3, false] },
  { text: 'one two three four', width: 70, lines: 2, gives: ['one two\nthree…', 2, true] },
  { text: '今天回来得比平时晚。', width: 50, lines: 1, gives: ['今天回来…', 1, true] },
  { text: '今天回来晚。路上', width: 50, lines: 2, gives: ['今天回来\n晚。路上', 2, false] },
  { text: 'https://example.org', width: 50, lines: 1, gives: ['http…', 1, true] },
  { text: '👩‍👩‍👧👩‍👩‍👧👩‍👩‍👧', width: 20, lines: 1, gives: ['👩‍👩‍👧…', 1, true] },
  { text: 'ab', width: 5, lines: 1, gives: ['…', 1, true] },
])('"$text" in $lines lines of $width', ({ text, width, lines, gives }) => {
  expect(Object.values(clampTextToLines(text, '400 13px sans-serif', width, lines))).toEqual(gives);
});

test('a browser without a segmenter cuts texts, too', async () => {
  const { Segmenter } = Intl;
  Reflect.deleteProperty(Intl, 'Segmenter');
  vi.resetModules();
  const { clampTextToLines: clamp } = await import('./textLayout.ts');
  expect(clamp('https://example.org', '400 13px sans-serif', 50, 1).text).toBe('http…');
  Object.assign(Intl, { Segmenter });
});
