import { matchRoutes } from 'react-router';
import { sleep } from '#core/lib/async.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { Companions, MainShell } from './areas.ts';
import type { Page } from './lazyPage.tsx';
import { mainPages, onboardingPages, publicPages } from './routes.tsx';

/** The first screen has the line and the processor to itself for this long. */
const HEAD_START_MS = 1000;

const preload = async (page: Page | undefined) => page?.preload?.().catch(() => {});

/** Fetches the screen that will be shown first, beside everything else that the start waits for. */
export function preloadFirstScreen(): void {
  const isSignedIn = AuthStore.getState().user !== null;
  const pages = { ...publicPages, ...(isSignedIn && { ...onboardingPages, ...mainPages }) };
  const [match] =
    matchRoutes(
      Object.keys(pages).map((path) => ({ path })),
      window.location,
    ) ?? [];
  const page = pages[match?.route.path ?? ''];
  void preload(page?.preload ? page : pages[isSignedIn ? '/messages' : '/login']);
  if (isSignedIn) {
    void preload(MainShell);
    void preload(Companions);
  }
}

/** Fetches the pages that may come next, one after the other, so that each opens at once. */
export async function preloadNextPages(isSignedIn: boolean, signal: AbortSignal): Promise<void> {
  await sleep(HEAD_START_MS, signal);
  const next = isSignedIn ? Object.values(mainPages) : [mainPages['/messages']];
  for (const page of new Set([MainShell, ...next])) {
    signal.throwIfAborted();
    await preload(page);
  }
}
