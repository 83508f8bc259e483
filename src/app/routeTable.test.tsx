import { act } from 'react';
import { Link, MemoryRouter, useLocation, useRoutes } from 'react-router';
import { expect, it } from 'vitest';
import { render } from '#core/testing/render.ts';
import { toRouteObjects } from './routeTable.tsx';

const Profile = () => <input />;
const Messages = () => <textarea />;
const routes = toRouteObjects({ '/p/:id': Profile, '/messages': Messages, '/messages/:id': Messages });

function Sample({ next }: { next: string }) {
  const page = useRoutes(routes);
  return (
    <>
      <Link to={next}>{useLocation().pathname}</Link>
      {page}
    </>
  );
}

it.each([
  ['/p/a', '/p/b', false],
  ['/messages', '/messages/a', true],
])('from %s to %s what was typed stays: %s', async (first, next, stays) => {
  const screen = await render(
    <MemoryRouter initialEntries={[first]}>
      <Sample next={next} />
    </MemoryRouter>,
  );
  const field = () => screen.querySelector('input, textarea');
  const before = field();
  await act(async () => screen.querySelector('a')?.click());
  expect(screen.querySelector('a')?.textContent).toBe(next);
  expect(field() === before).toBe(stays);
});
