import { Suspense, useEffect, useState } from 'react';
import { useRoutes, type RouteObject } from 'react-router';
import { useStore } from 'zustand';
import { IdentityStore } from '#core/session/identityStore.ts';
import { paths } from '#shell/navigation/paths.ts';
import { AdminRoutes, AppServices, MainShell, OnboardingGate } from './areas.ts';
import { DocumentMeta } from './DocumentMeta.tsx';
import { AdminRouteGuard, EntryGate, HomeRedirect, IdentityGate, PlatformGate } from './gates/gates.tsx';
import { RouteLoadingFallback } from './RouteLoadingFallback.tsx';
import { onboardingPages, publicPages } from './routes.tsx';
import { toRouteObjects } from './routeTable.tsx';

const routes: RouteObject[] = [
  { path: paths.home, element: <PlatformGate fallback={<HomeRedirect />} /> },
  { path: paths.homeEnglish, element: <HomeRedirect /> },
  { path: paths.entry, element: <EntryGate /> },
  ...toRouteObjects(publicPages),
  {
    element: <IdentityGate />,
    children: [
      {
        element: <OnboardingGate />,
        children: [...toRouteObjects(onboardingPages), { path: '/*', element: <MainShell /> }],
      },
    ],
  },
  {
    path: '/admin/*',
    element: (
      <AdminRouteGuard>
        <AdminRoutes />
      </AdminRouteGuard>
    ),
  },
];

/** A visitor's first screen has the network to itself for a moment; a user wants the live connection at once. */
function useIsTimeForAppServices(): boolean {
  const isSomebody = useStore(IdentityStore, (s) => s.identity.kind !== 'none');
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLate(true), 1000);
    return () => clearTimeout(timer);
  }, []);
  return isSomebody || isLate;
}

export function RootRoutes() {
  useEffect(() => {
    const { hydrated, hydrate } = IdentityStore.getState();
    if (!hydrated) void hydrate();
  }, []);
  const withAppServices = useIsTimeForAppServices();
  return (
    <>
      <DocumentMeta />
      {/* The only boundary around pages: a page that loads leaves the one before it on the screen. */}
      <Suspense fallback={<RouteLoadingFallback />}>{useRoutes(routes)}</Suspense>
      {withAppServices && <AppServices />}
    </>
  );
}
