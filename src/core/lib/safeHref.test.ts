import { expect, onTestFinished, test, vi } from 'vitest';
import { safeHref } from './safeHref.ts';

test.each(['https://example.com/a?b=1', 'HTTP://example.com', '/files/lake.png'])('%s may be opened', (address) => {
  expect(safeHref(` ${address} `)).toBe(address);
});

test.each([
  'javascript:alert(1)',
  '\u0001Java\nScript:alert(1)',
  'data:text/html,x',
  'file:///etc',
  'http://',
  ' ',
  null,
  7,
])('%j may not', (address) => {
  expect(safeHref(address)).toBeUndefined();
});

test('in a native shell its own addresses pass, and no others without an origin', () => {
  vi.stubGlobal('location', new URL('app://localhost/messages'));
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(['/feed', 'app://other/', 'javascript:alert(1)'].map(safeHref)).toEqual(['/feed', undefined, undefined]);
});
