import { loadAdminTexts } from '#shell/i18n/useI18n.ts';
import { lazyComponent } from '#shell/ui/lazyComponent.tsx';
import { lazyPage } from './lazyPage.tsx';

/* The large parts of the application: who opens one does not load the others. */

export const OnboardingGate = lazyPage(() => import('./gates/OnboardingGate.tsx').then((m) => m.OnboardingGate));
export const MainShell = lazyPage(() => import('./MainShell.tsx').then((m) => m.MainShell));
export const AdminRoutes = lazyPage(async () => {
  const [module] = await Promise.all([import('./AdminRoutes.tsx'), loadAdminTexts()]);
  return module.AdminRoutes;
});
/** The pages do without them until they are there. */
export const AppServices = lazyComponent(
  lazyPage(() => import('./AppServices.tsx').then((m) => m.AppServices)).preload,
);
