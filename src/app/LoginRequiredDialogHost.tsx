import { useEffect } from 'react';
import { useStore } from 'zustand';
import { nonEmptyText, isRecord } from '#core/lib/read.ts';
import { LoginRequiredDialogStore, openLoginRequiredDialog } from '#core/status/loginRequired.ts';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { lazyComponent } from '#shell/ui/lazyComponent.tsx';

/** Loaded when it is first opened: only guests meet it. */
const LoginRequiredModal = mountOnOpen(
  lazyComponent(() => import('#shell/notices/LoginRequiredDialog.tsx').then((m) => m.LoginRequiredModal)),
);

/** Opens the dialog when the backend or a page says that an account is needed. */
export function LoginRequiredDialogHost() {
  const { isOpen, capabilityCode, close } = useStore(LoginRequiredDialogStore);
  useEffect(() => {
    const open = (event: Event) => {
      const detail: unknown = event instanceof CustomEvent ? event.detail : undefined;
      const code = isRecord(detail) ? nonEmptyText(detail['capabilityCode']) : null;
      openLoginRequiredDialog({ capabilityCode: code ?? 'route.requires_user' });
    };
    window.addEventListener('vesk:open-upgrade-dialog', open);
    return () => window.removeEventListener('vesk:open-upgrade-dialog', open);
  }, []);
  return <LoginRequiredModal isOpen={isOpen} onClose={close} capabilityCode={capabilityCode} />;
}
