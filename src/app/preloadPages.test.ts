import { expect, it, vi } from 'vitest';
import { preloadNextPages } from './preloadPages.ts';
import { userPages } from './routes.tsx';
import type { RouteTable } from './routeTable.tsx';

vi.mock('./areas.ts', () => ({ OnboardingGate: {}, MainShell: {} }));

it('loads ahead the three tabs and no other page', async () => {
  const pages: RouteTable = userPages;
  const loaded: unknown[] = [];
  for (const page of Object.values(pages)) page.preload = async () => loaded.push(page);
  await preloadNextPages(true, new AbortController().signal);
  expect(loaded).toEqual([pages['/messages'], pages['/feed'], pages['/profile']]);
});
