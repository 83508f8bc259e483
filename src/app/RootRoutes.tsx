import { Suspense } from 'react';
import { useRoutes } from 'react-router';
import { loadAdminTexts } from '#shell/i18n/useI18n.ts';
import { lazyPage } from './lazyPage.tsx';
import { LoadingView } from './LoadingView.tsx';
import { mainPages, onboardingPages, publicPages } from './routes.tsx';
import { toRouteObjects } from './routeTable.tsx';

const routes = toRouteObjects({
  ...publicPages,
  ...onboardingPages,
  ...mainPages,
  '/admin/*': lazyPage(async () => {
    const [{ AdminRoutes }] = await Promise.all([import('./AdminRoutes.tsx'), loadAdminTexts()]);
    return AdminRoutes;
  }),
});

export function RootRoutes() {
  return <Suspense fallback={<LoadingView />}>{useRoutes(routes)}</Suspense>;
}
