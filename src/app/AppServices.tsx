import { LoginRequiredDialogHost } from '#shell/notices/LoginRequiredDialog.tsx';
import { AppEffects } from './AppEffects.tsx';
import { CreateEntrySheet } from './CreateEntrySheet.tsx';

/** What lives beside the pages as long as the application does. The first screen does not wait for its code. */
export const AppServices = () => (
  <>
    <AppEffects />
    <CreateEntrySheet />
    <LoginRequiredDialogHost />
  </>
);
