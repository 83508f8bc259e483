import { act, useEffect } from 'react';
import { expect, test } from 'vitest';
import { render } from '#core/testing/render.ts';
import { AdminDrawerStackProvider, useAdminDrawerStack } from './drawerStack.tsx';

type StackValue = ReturnType<typeof useAdminDrawerStack>;

const user = { kind: 'user', id: '1' } as const;
const agent = { kind: 'characterAgent', id: '1', label: 'Kojo' } as const;

test.each<[string, (stack: StackValue) => void, object[] | 'unchanged']>([
  ['pushing the top entry', ({ push }) => push(agent), 'unchanged'],
  ['pushing a deeper entry', ({ push }) => push(user), [user, agent, user]],
  ['popping', ({ pop }) => pop(), [user]],
  ['jumping to the top', ({ popTo }) => popTo(1), 'unchanged'],
  ['jumping below the first', ({ popTo }) => popTo(-2), []],
  ['a new label', ({ setLabel }) => setLabel(0, 'Mara'), [{ ...user, label: 'Mara' }, agent]],
  ['the same label', ({ setLabel }) => setLabel(1, 'Kojo'), 'unchanged'],
  ['a label past the end', ({ setLabel }) => setLabel(2, 'Late'), 'unchanged'],
])('the stack after %s', async (_, change, expected) => {
  const values: StackValue[] = [];
  function Reader() {
    const value = useAdminDrawerStack();
    useEffect(() => void values.push(value), [value]);
    return null;
  }
  await render(
    <AdminDrawerStackProvider>
      <Reader />
    </AdminDrawerStackProvider>,
  );
  const latest = () => values.at(-1) ?? expect.unreachable();
  act(() => [user, agent].forEach(latest().push));
  const before = latest();
  act(() => change(before));
  expect(latest() === before ? 'unchanged' : latest().stack).toEqual(expected);
});
