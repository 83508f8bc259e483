// @vitest-environment node
import * as v from 'valibot';
import { afterEach, expect, test, vi } from 'vitest';
import { demoList, demoTime, demoValue } from './read.ts';

afterEach(() => vi.useRealTimers());

test.each([
  ['-8 18:06', new Date(2030, 4, 2, 18, 6)],
  ['+30 00:00', new Date(2030, 5, 9)],
  ['0 00:20', new Date(2030, 4, 10, 0, 20)],
  ['0 03:40', new Date(2030, 4, 10, 2)],
])('at two in the morning of 10 May, "%s" is %s', (at, expected) => {
  vi.setSystemTime(new Date(2030, 4, 10, 2));
  expect(v.parse(demoTime, at)).toBe(expected.toISOString());
});

test('rows of sample data get the defaults of their list, and an error names the list and the file', () => {
  const { riskWords } = demoValue('operations', 'defaults', v.object({ riskWords: v.looseObject({}) }));
  const written = demoValue('operations', 'riskWords', v.array(v.looseObject({})));
  expect(demoList('operations', 'riskWords', v.looseObject({}))).toEqual(
    written.map((row) => ({ ...riskWords, ...row })),
  );
  expect(() => demoList('operations', 'riskWords', v.object({ nothing: v.string() }))).toThrow(
    'riskWords in operations.json',
  );
});
