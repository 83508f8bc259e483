import { matchRoutes } from 'react-router';
import { sleep } from '#core/lib/async.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { getRefreshTokenSync } from '#core/session/tokens.ts';
import { AppServices, MainShell, OnboardingGate } from './areas.ts';
import type { Page } from './lazyPage.tsx';
import { mainPages, publicPages, userPages } from './routes.tsx';
import type { RouteTable } from './routeTable.tsx';

/** The first screen has the line and the processor to itself for this long. */
const HEAD_START_MS = 1000;

const preload = async (page: Page | undefined) => page?.preload?.().catch(() => {});

/** On a slow line the frame and a word about it come before the page. */
const LONGEST_WAIT_MS = 1500;

/** Fetches what the first screen needs, so that it is drawn at once and whole. */
export async function preloadFirstScreen(): Promise<void> {
  const isSignedIn = AuthStore.getState().user !== null || getRefreshTokenSync() !== null;
  const pages: RouteTable = isSignedIn ? userPages : publicPages;
  const paths = Object.keys(pages).map((path) => ({ path }));
  const page = pages[matchRoutes(paths, window.location)?.[0]?.route.path ?? ''];
  const first = page?.preload ? page : pages[isSignedIn ? '/messages' : '/login'];
  const needed = isSignedIn ? [OnboardingGate, MainShell, first] : [first];
  if (isSignedIn) void preload(AppServices);
  await Promise.race([Promise.all(needed.map(preload)), sleep(LONGEST_WAIT_MS)]);
}

/** Fetches the pages that may come next, one after the other, so that each opens at once. */
export async function preloadNextPages(isSignedIn: boolean, signal: AbortSignal): Promise<void> {
  await sleep(HEAD_START_MS, signal);
  // A stranger on a campaign page is not about to sign in, and may pay for the line.
  if (!isSignedIn && window.location.pathname.startsWith('/play/')) return;
  const next = isSignedIn ? Object.values(mainPages) : [mainPages['/messages']];
  for (const page of new Set([OnboardingGate, MainShell, ...next])) {
    signal.throwIfAborted();
    await preload(page);
  }
}
