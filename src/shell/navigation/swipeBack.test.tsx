import { act } from 'react';
import { Link, MemoryRouter, type Location } from 'react-router';
import { afterEach, expect, it, vi } from 'vitest';
import { render } from '#core/testing/render.ts';
import { useBackRequest } from './backButton.ts';
import { LayoutModeProvider } from './layoutMode.tsx';
import { StackedPageTransitions } from './StackedPageTransitions.tsx';
import { swipeBackEnabled } from './swipeBack.ts';

vi.hoisted(() => (window.VeskShell = { platform: 'ios' }));
afterEach(() => void vi.useRealTimers());

const ask = vi.fn<() => void>();

function Page({ routeLocation: { pathname } }: { routeLocation: Location }) {
  useBackRequest(ask, pathname === '/adopt');
  return <Link to={pathname === '/feed' ? '/moments' : '/adopt'}>{pathname}</Link>;
}

async function open(...links: string[]) {
  const screen = await render(
    <MemoryRouter initialEntries={['/feed']}>
      <LayoutModeProvider mode="mobile">
        <StackedPageTransitions Routes={Page} />
      </LayoutModeProvider>
    </MemoryRouter>,
  );
  const layer = () => screen.querySelector<HTMLElement>('[data-page=top]') ?? expect.unreachable();
  for (const path of links) {
    await act(async () => layer().querySelector('a')?.click());
    expect(layer().textContent).toBe(path);
  }
  const pointer = (type: string, clientX: number) =>
    act(async () =>
      layer().dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true, pointerId: 1, bubbles: true })),
    );
  return { layer, pointer };
}

it.each([
  ['a slow drag of 100 px', 100, 10, '/moments'],
  ['a slow drag of 110 px', 110, 10, '/feed'],
  ['a short flick', 60, 1, '/feed'],
  ['a drag to the left', -200, 1, '/moments'],
])('%s leads to the right page', async (_what, distance, stepMs, expected) => {
  vi.useFakeTimers({ toFake: ['performance'] });
  vi.stubGlobal('innerWidth', 375);
  const { layer, pointer } = await open('/moments');
  await pointer('pointerdown', 20);
  for (let step = 1; step <= 20; step++) {
    vi.advanceTimersByTime(stepMs);
    await pointer('pointermove', 20 + (distance * step) / 20);
  }
  await pointer('pointerup', 20 + distance);
  expect(layer().textContent).toBe(expected);
  expect(layer().style.translate, 'at rest again').toBe('');
});

it('a page that asks before it is left returns', async () => {
  vi.stubGlobal('innerWidth', 375);
  const { layer, pointer } = await open('/moments', '/adopt');
  await pointer('pointerdown', 20);
  await pointer('pointermove', 220);
  expect(layer().style.translate).toBe('200px');
  await pointer('pointerup', 220);
  expect(ask).toHaveBeenCalledOnce();
  expect(layer().textContent).toBe('/adopt');
  expect(layer().style.translate).toBe('');
});

it('is left to the browser where there is one', () => expect(swipeBackEnabled('web', '/moments')).toBe(false));
