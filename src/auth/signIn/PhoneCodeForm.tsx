import { useRef, useState, type FormEvent } from 'react';
import { mobileOneTapLogin, phoneCodeLogin, sendLoginVerificationCode, type AuthCapabilities } from '#core/api/auth.ts';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { MobileOneTapError, requestOneTapCredential } from '#shell/signIn/oneTap.ts';
import { isValidPhoneNumber } from '#shell/signIn/validators.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { TextField } from '#shell/ui/TextField.tsx';
import { InviteCodeField, type InviteCode } from './InviteCodeField.tsx';
import { mapLoginErrorMessage, messageOf } from './loginErrors.ts';
import { SubmitButton } from './SubmitButton.tsx';
import type { LoginForm } from './useLoginForm.ts';

const CODE_WAIT_SECONDS = 40;

/** The digits of a text, also of one typed in full width. */
const digitsOf = (text: string) => text.normalize('NFKC').replace(/\D/g, '');

/** Phones and browsers fill in their number with the country's code in front. */
const phoneOf = (text: string) =>
  digitsOf(text)
    .replace(/^(00)?86(?=1\d{10}$)/, '')
    .slice(0, 11);

interface PhoneCodeFormProps {
  form: LoginForm;
  invite: InviteCode;
  capabilities?: AuthCapabilities;
  onWechat: () => void;
}

/** Signs in with a code sent to a phone; a number that is new here gets its account this way. */
export function PhoneCodeForm({ form, invite, capabilities, onWechat }: PhoneCodeFormProps) {
  const texts = useI18n();
  const { login } = texts;
  const { fields, codeWait } = form;
  const phone = fields.phone.trim();
  const [isSendingCode, setIsSendingCode] = useState(false);
  const phoneInput = useRef<HTMLInputElement>(null);
  const codeInput = useRef<HTMLInputElement>(null);

  const hasValidPhone = () => {
    form.clearMessages();
    if (isValidPhoneNumber(phone)) return true;
    form.fail('phone', login.phone_invalid);
    phoneInput.current?.focus();
    return false;
  };

  const sendCode = async () => {
    if (!hasValidPhone()) return;
    setIsSendingCode(true);
    try {
      const { debugCode } = await sendLoginVerificationCode(phone);
      form.setInfo(debugCode ? login.verification_sent_with_debug(debugCode) : login.verification_sent);
      form.startCodeWait(CODE_WAIT_SECONDS);
      codeInput.current?.focus();
    } catch (error) {
      form.fail('form', mapLoginErrorMessage(messageOf(error), texts));
    } finally {
      setIsSendingCode(false);
    }
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!hasValidPhone()) return;
    if (!fields.code) {
      form.fail('form', login.verification_required);
      codeInput.current?.focus();
      return;
    }
    const inviteCode = invite.code.trim();
    void form.signIn('form', () =>
      phoneCodeLogin({ phone, verificationCode: fields.code, ...(inviteCode && { inviteCode }) }),
    );
  };

  const signInByOneTap = () =>
    form.signIn(
      'one-tap',
      async () => mobileOneTapLogin(await requestOneTapCredential(capabilities?.providers?.mobileOneTap?.provider)),
      (error) => {
        if (error instanceof MobileOneTapError) return error.code === 'cancelled' ? '' : login.phone_login_failed;
        const message = messageOf(error);
        return message.includes('邀请码') ? login.invite_required_for_test : message || login.phone_login_failed;
      },
    );

  return (
    <form noValidate onSubmit={submit} className="space-y-5">
      <TextField
        ref={phoneInput}
        label={login.phone_label}
        data-testid="login-input-phone-code-phone"
        name="phone"
        type="tel"
        inputMode="numeric"
        autoComplete="tel-national"
        autoFocus
        placeholder={login.phone_placeholder}
        value={fields.phone}
        onChange={(event) => form.change('phone', phoneOf(event.target.value))}
        error={form.problemAt('phone')}
        errorTestId="login-error-phone-code"
      />
      <TextField
        ref={codeInput}
        label={login.verification_label}
        data-testid="login-input-verification-code"
        name="code"
        inputMode="numeric"
        autoComplete="one-time-code"
        placeholder={login.verification_placeholder}
        value={fields.code}
        onChange={(event) => form.change('code', digitsOf(event.target.value).slice(0, 6))}
        beside={
          <Button
            variant="secondary"
            data-testid="login-btn-send-code"
            disabled={isSendingCode || codeWait > 0 || !isValidPhoneNumber(phone)}
            onClick={() => void sendCode()}
            className="min-w-26 px-3 tabular-nums"
          >
            {codeWait > 0 ? `${codeWait}s` : isSendingCode ? login.sending_code : login.send_code}
          </Button>
        }
        hint={
          <>
            <span role="status" className="text-foreground block">
              {form.info && <span data-testid="login-info-verification">{form.info}</span>}
            </span>
            {login.phone_code_hint}
          </>
        }
      />
      <InviteCodeField invite={invite} />
      {form.problemAt('form') && <FormError data-testid="toast-error">{form.problemAt('form')}</FormError>}
      <SubmitButton form={form} label={login.phone_code_login_cta} />

      {runtimeConfig.isNativeShell && capabilities?.login?.mobileOneTap && (
        <Button
          variant="outline"
          data-testid="login-btn-mobile-one-tap"
          disabled={form.running !== null}
          onClick={() => void signInByOneTap()}
          className="w-full text-base"
        >
          {form.running === 'one-tap' && <Spinner />}
          {form.running === 'one-tap' ? login.logging_in : login.phone_login}
        </Button>
      )}
      {!runtimeConfig.isNativeShell && capabilities?.login?.wechat && (
        <>
          <div className="text-muted before:bg-line after:bg-line flex items-center gap-3 text-xs before:h-px before:flex-1 after:h-px after:flex-1">
            {login.divider_or}
          </div>
          <Button
            data-testid="login-btn-wechat"
            onClick={onWechat}
            className="bg-wechat hover:bg-wechat-strong w-full text-base text-black/80"
          >
            {login.wechat_login_cta}
          </Button>
        </>
      )}
    </form>
  );
}
