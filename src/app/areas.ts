import { lazyPage } from './lazyPage.tsx';

/* The large parts of the application: who opens one does not load the others. */

export const MainShell = lazyPage(() => import('./MainShell.tsx').then((m) => m.MainShell));
export const AdminRoutes = lazyPage(() => import('./AdminRoutes.tsx').then((m) => m.AdminRoutes));
export const Companions = lazyPage(() => import('./Companions.tsx').then((m) => m.Companions));
