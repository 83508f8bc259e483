import { memo } from 'react';
import { useLocation, useRoutes, type Location } from 'react-router';
import { AppLayout } from '#shell/layout/AppLayout.tsx';
import { mayGoBack } from '#shell/navigation/backButton.ts';
import { paths } from '#shell/navigation/paths.ts';
import { StackedPageTransitions } from '#shell/navigation/StackedPageTransitions.tsx';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { AnnouncementOverlay } from '#shell/notices/AnnouncementOverlay.tsx';
import { UpdateNotice } from '#shell/notices/UpdateNotice.tsx';
import { resolveDesktopHeader } from './desktopHeader.tsx';
import { SoftOnboardingReminder } from './gates/SoftOnboardingReminder.tsx';
import { lazyPage } from './lazyPage.tsx';
import { mainPages } from './routes.tsx';
import { toRouteObjects } from './routeTable.tsx';

const DebugSidebarPanel = lazyPage(() =>
  import('#admin/operations/debugSidebar/DebugSidebarPanel.tsx').then((m) => m.DebugSidebarPanel),
);

const routes = toRouteObjects(mainPages);
const MainRoutes = memo(({ routeLocation }: { routeLocation: Location }) => useRoutes(routes, routeLocation));

/** The frame of the signed-in area and the pages in it. */
export function MainShell() {
  const { pathname } = useLocation();
  const navigation = useStackNavigation();
  const header = resolveDesktopHeader(pathname);
  const fallbackPath = header?.fallbackPath;
  return (
    <AppLayout
      desktopTitle={header?.title}
      onDesktopBack={fallbackPath ? () => mayGoBack() && navigation.back({ fallbackPath }) : undefined}
      desktopRightAction={header?.rightAction}
      debugPanel={<DebugSidebarPanel />}
    >
      <div className="flex h-full flex-col">
        {pathname === paths.messages && <SoftOnboardingReminder />}
        <StackedPageTransitions Routes={MainRoutes} />
      </div>
      <AnnouncementOverlay />
      <UpdateNotice />
    </AppLayout>
  );
}
