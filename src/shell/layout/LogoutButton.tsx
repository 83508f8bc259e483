import { LogOut } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useStore } from 'zustand';
import { logout } from '#core/api/auth.ts';
import { forceLogout } from '#core/session/logout.ts';
import { LocaleStore } from '#shell/i18n/localeStore.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { Button } from '#shell/ui/Button.tsx';

const chinese = {
  title: '确认退出登录？',
  description: '这会清除当前账号在本机的登录状态，并返回登录页。',
  confirmLabel: '确认退出',
  cancelLabel: '取消',
};
const english: typeof chinese = {
  title: 'Log out?',
  description: 'This will clear the current account session from this device and return you to the login page.',
  confirmLabel: 'Log out',
  cancelLabel: 'Cancel',
};

export function LogoutButton({ testId }: { testId: string }) {
  const { settings } = useI18n();
  return (
    <LogoutAction testId={testId}>
      {(ask) => (
        <Button
          variant="ghost"
          size="sm"
          data-testid={testId}
          aria-label={settings.logout}
          onClick={ask}
          className="hover:bg-raised max-md:size-10 max-md:px-0"
        >
          <LogOut size={18} />
          <span className="max-md:hidden">{settings.logout}</span>
        </Button>
      )}
    </LogoutAction>
  );
}

/** Asks, then signs out. `children` renders the control that asks. */
export function LogoutAction({ testId, children }: { testId: string; children: (ask: () => void) => ReactNode }) {
  const texts = useStore(LocaleStore, (s) => s.locale) === 'en' ? english : chinese;
  const [isOpen, setIsOpen] = useState(false);

  function leave() {
    // First, while there still is a token. Nobody waits for the answer: who closes the page now must be signed out.
    void logout();
    void forceLogout();
  }

  return (
    <>
      {children(() => setIsOpen(true))}
      <ConfirmDialog
        {...texts}
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        onConfirm={leave}
        confirmVariant="destructive"
        icon={<LogOut size={20} />}
        confirmTestId={`${testId}-confirm`}
        cancelTestId={`${testId}-cancel`}
      />
    </>
  );
}
