import { lazyPage } from './lazyPage.tsx';

/** The two large parts of the application; who opens one does not load the other. */
export const MainShell = lazyPage(() => import('./MainShell.tsx').then((m) => m.MainShell));
export const AdminRoutes = lazyPage(() => import('./AdminRoutes.tsx').then((m) => m.AdminRoutes));
