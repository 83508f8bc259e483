import { Suspense } from 'react';
import { useRoutes } from 'react-router';
import { lazyPage } from './lazyPage.tsx';
import { LoadingView } from './LoadingView.tsx';
import { mainPages, onboardingPages, publicPages } from './routes.tsx';
import { toRouteObjects } from './routeTable.tsx';

const routes = toRouteObjects({
  ...publicPages,
  ...onboardingPages,
  ...mainPages,
  '/admin/*': lazyPage(() => import('./AdminRoutes.tsx').then((m) => m.AdminRoutes)),
});

export function RootRoutes() {
  return <Suspense fallback={<LoadingView />}>{useRoutes(routes)}</Suspense>;
}
