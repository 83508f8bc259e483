import { act, useLayoutEffect } from 'react';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { render } from '#core/testing/render.ts';
import { resolveBackTarget, useStackNavigation } from './useStackNavigation.ts';

test.each([
  { path: '/moments', from: '/settings', fallback: '/profile', target: '/settings' },
  { path: '/moments', from: undefined, fallback: '/profile', target: '/profile' },
  { path: '/moments', from: '', fallback: undefined, target: '/feed' },
  { path: '/nowhere', from: undefined, fallback: undefined, target: '/messages' },
])('from $path, opened from $from, back leads to $target', ({ path, from, fallback, target }) => {
  expect(resolveBackTarget(path, { __stackFrom: from }, fallback)).toBe(target);
});

const page = {} as { navigation: ReturnType<typeof useStackNavigation>; path: string; state: unknown };
function Page() {
  const navigation = useStackNavigation();
  const { pathname, search, state } = useLocation();
  useLayoutEffect(() => {
    Object.assign(page, { navigation, path: pathname + search, state });
    window.history.replaceState(window.history.state, '', page.path);
  });
  return null;
}

afterEach(() => window.history.replaceState(null, '', '/'));

test('a page keeps its way back when it is replaced', async () => {
  const start = (
    <MemoryRouter initialEntries={['/feed', '/feed?tab=posts']}>
      <Page />
    </MemoryRouter>
  );
  await render(start);
  act(() => page.navigation.push('/settings'));
  act(() => page.navigation.replace('/settings/theme', { state: { tab: 1 } }));
  expect(page.state).toEqual({ tab: 1, __stackFrom: '/feed?tab=posts' });

  act(() => page.navigation.back({ fallbackPath: '/profile' }));
  expect(page.path, 'first page of its tab').toBe('/feed?tab=posts');
  window.history.replaceState({ idx: 1 }, '');
  act(() => page.navigation.back({ fallbackPath: '/profile' }));
  expect(page.path, 'one step of history').toBe('/feed?tab=posts');
  act(() => page.navigation.back());
  expect(page.path).toBe('/feed');
});

test('a page that gives way to the one it was opened from leaves no second entry of it', async () => {
  const start = (
    <MemoryRouter initialEntries={['/feed', '/messages']}>
      <Page />
    </MemoryRouter>
  );
  await render(start);
  act(() => page.navigation.push('/settings'));
  window.history.replaceState({ idx: 2 }, '');
  act(() => page.navigation.replace('/messages'));
  expect(page.path).toBe('/messages');
  act(() => page.navigation.back());
  expect(page.path).toBe('/feed');
});

test('a page that still shows when it is pressed again is left once', async () => {
  await render(
    <MemoryRouter initialEntries={['/feed', '/profile', '/settings']}>
      <Page />
    </MemoryRouter>,
  );
  window.history.replaceState({ idx: 2 }, '');
  const { navigation } = page;
  act(() => navigation.back());
  act(() => navigation.back());
  expect(page.path).toBe('/profile');
});
