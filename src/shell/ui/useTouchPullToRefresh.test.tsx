import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { render } from '#core/testing/render.ts';
import { useTouchPullToRefresh } from './useTouchPullToRefresh.ts';

async function showList(onRefresh: () => unknown) {
  function List() {
    const { handlers, pullDistance } = useTouchPullToRefresh({ onRefresh });
    return <p {...handlers}>{pullDistance}</p>;
  }
  const scroller = await render(<List />);
  const touch = (type: string, clientX = 0, clientY = 0) => {
    const event = Object.assign(new Event(type, { cancelable: true }), { touches: [{ clientX, clientY }] });
    return act(async () => scroller.firstChild?.dispatchEvent(event));
  };
  return { scroller, touch };
}

it.each([
  { what: 'too short', x: 0, y: 79, scrollTop: 0, distance: 79, refreshes: 0 },
  { what: 'just long enough', x: 0, y: 80, scrollTop: 0, distance: 80, refreshes: 1 },
  { what: 'very long', x: 0, y: 300, scrollTop: 0, distance: 120, refreshes: 1 },
  { what: 'sideways', x: 200, y: 100, scrollTop: 0, distance: 0, refreshes: 0 },
  { what: 'in a scrolled box', x: 0, y: 100, scrollTop: 5, distance: 0, refreshes: 0 },
])('a pull that is $what', async ({ x, y, scrollTop, distance, refreshes }) => {
  const onRefresh = vi.fn<() => void>();
  const { scroller, touch } = await showList(onRefresh);
  scroller.scrollTop = scrollTop;
  await touch('touchstart');
  const mayScroll = await touch('touchmove', x, y);
  expect([scroller.textContent, mayScroll]).toEqual([String(distance), distance === 0]);
  await touch('touchend');
  expect(onRefresh).toHaveBeenCalledTimes(refreshes);
  expect(scroller.textContent).toBe('0');
});

it('a pull during a refresh is ignored', async () => {
  const onRefresh = vi.fn<() => Promise<never>>(() => new Promise(() => {}));
  const { touch } = await showList(onRefresh);
  for (let pull = 0; pull < 2; pull++) {
    await touch('touchstart');
    await touch('touchmove', 0, 100);
    await touch('touchend');
  }
  expect(onRefresh).toHaveBeenCalledOnce();
});
