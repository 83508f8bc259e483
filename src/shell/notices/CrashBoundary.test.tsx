import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from '#core/testing/render.ts';
import { CrashBoundary } from './CrashBoundary.tsx';

const click = (selector: string) => act(() => document.querySelector<HTMLElement>(selector)?.click());

test('a crash is logged once, and the page comes back when it can be rendered again', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  let isBroken = true;
  function Page() {
    if (isBroken) throw new Error('bad record');
    return 'fine';
  }
  const box = await render(
    <CrashBoundary>
      <Page />
    </CrashBoundary>,
  );
  expect(box.textContent).toContain('页面出了点问题');
  expect(log.mock.calls.filter(([, data]) => data?.error === 'bad record')).toHaveLength(1);
  click('button');
  expect(box.textContent, 'still broken').toContain('重试');
  isBroken = false;
  click('button');
  expect(box.textContent).toBe('fine');
});
