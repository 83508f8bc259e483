import { AdoptSheetHost } from './AdoptSheetHost.tsx';
import { AppEffects } from './AppEffects.tsx';
import { AdminRoutes } from './areas.ts';
import { CreateEntrySheet } from './CreateEntrySheet.tsx';
import { LoginRequiredDialogHost } from './LoginRequiredDialogHost.tsx';
import { userPages } from './routes.tsx';
import { usePreloadOnHover } from './usePreloadOnHover.ts';

const pages = { ...userPages, '/admin/*': AdminRoutes };

/** What lives beside the pages as long as the application does. The first screen does not wait for its code. */
export function AppServices() {
  usePreloadOnHover(pages);
  return (
    <>
      <AppEffects />
      <AdoptSheetHost />
      <CreateEntrySheet />
      <LoginRequiredDialogHost />
    </>
  );
}
