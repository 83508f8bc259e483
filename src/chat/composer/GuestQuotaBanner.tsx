import { useStore } from 'zustand';
import { IdentityStore } from '#core/session/identityStore.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from '#shell/ui/Button.tsx';

const capabilityCode = 'chat.send-message';
const SHOWN_FROM = 5;

/** Tells a guest that only a few turns are left, and offers to sign in. */
export function GuestQuotaBanner() {
  const { chat } = useI18n();
  const identity = useStore(IdentityStore, (state) => state.identity);
  const remaining = identity.kind === 'guest' ? identity.capabilities[capabilityCode].remaining : undefined;
  if (remaining === undefined || remaining > SHOWN_FROM) return null;
  const askToSignIn = () =>
    window.dispatchEvent(new CustomEvent('vesk:open-upgrade-dialog', { detail: { capabilityCode, remaining } }));
  return (
    <div
      data-testid="guest-quota-banner"
      className="bg-surface mx-3 mt-2 flex items-center gap-3 rounded-xl border py-1.5 pr-1.5 pl-4 md:mx-auto md:w-full md:max-w-3xl"
    >
      <p data-testid="guest-quota-banner-text" className="text-2sm flex-1">
        {remaining === 0 ? chat.quota_exhausted : chat.quota_remaining(remaining)}
      </p>
      <Button size="sm" data-testid="guest-quota-banner-cta" onClick={askToSignIn}>
        {chat.login_register}
      </Button>
    </div>
  );
}
