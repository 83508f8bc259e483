import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from '#shell/ui/Button.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import type { LoginForm } from './useLoginForm.ts';

/** The main button of a sign-in form. */
export function SubmitButton({ form, label }: { form: LoginForm; label: string }) {
  const { login } = useI18n();
  const isRunning = form.running === 'form';
  return (
    <Button
      type="submit"
      data-testid={isRunning ? 'login-btn-submit-loading' : 'login-btn-submit'}
      disabled={form.running !== null}
      className="w-full text-base"
    >
      {isRunning && <Spinner />}
      {isRunning ? login.logging_in : label}
    </Button>
  );
}
