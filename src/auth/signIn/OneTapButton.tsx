import { mobileOneTapLogin } from '#core/api/auth.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { MobileOneTapError, requestOneTapCredential } from '#shell/signIn/oneTap.ts';
import { Button } from '#shell/ui/Button.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import type { LoginForm } from './useLoginForm.ts';

/** Signs in with the number of the phone itself. `provider` is the one that the backend names. */
export function OneTapButton({ form, provider }: { form: LoginForm; provider?: string }) {
  const { login } = useI18n();
  const isRunning = form.running === 'one-tap';

  const describe = (error: unknown) => {
    if (error instanceof MobileOneTapError) return error.code === 'cancelled' ? '' : login.phone_login_failed;
    const message = messageOf(error, login.phone_login_failed);
    return message.includes('邀请码') ? login.invite_required_for_test : message;
  };
  const handleMobileOneTapLogin = () =>
    void form.signIn('one-tap', async () => mobileOneTapLogin(await requestOneTapCredential(provider)), describe);

  return (
    <Button
      variant="outline"
      data-testid="login-btn-mobile-one-tap"
      disabled={form.running !== null}
      onClick={handleMobileOneTapLogin}
      className="w-full text-base"
    >
      {isRunning && <Spinner />}
      {isRunning ? login.logging_in : login.phone_login}
    </Button>
  );
}
