import { Navigate, useRoutes } from 'react-router';
import { AdminLayout } from '#admin/frame/layout/AdminLayout.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { adminPages } from './adminPages.ts';
import { type RouteTable, toRouteObjects } from './routeTable.tsx';
import { usePreloadOnHover } from './usePreloadOnHover.ts';

/** These routes stand below "/admin/", so they are named without it. */
const pages: RouteTable = Object.fromEntries(
  adminPages.map(({ path, page }) => [path.slice(`${paths.admin}/`.length), page]),
);

const routes = [
  { element: <AdminLayout pages={adminPages} />, children: toRouteObjects(pages) },
  { path: '*', element: <Navigate to={paths.messages} replace /> },
];

export function AdminRoutes() {
  usePreloadOnHover(pages, paths.admin);
  return useRoutes(routes);
}
