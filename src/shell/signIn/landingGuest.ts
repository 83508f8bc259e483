import { upgradeGuestSession } from '#core/api/auth.ts';
import { ensureDeviceFingerprint } from '#core/device/identity.ts';
import { asJson, localValue } from '#core/device/localValue.ts';
import { nonEmptyText, isRecord } from '#core/lib/read.ts';

/** A guest session begun on the landing page, which lies outside this application. */
const landingGuestToken = localValue(
  'vesk.landingGuestSession.v1',
  asJson((value) => (isRecord(value) ? nonEmptyText(value.guestToken) : null)),
  null,
);

/** Moves what the guest did on the landing page to the user who has just signed in. A failure waits for the next time. */
export async function upgradeLandingGuestSession(): Promise<void> {
  const guestToken = landingGuestToken.get();
  if (!guestToken) return;
  try {
    await upgradeGuestSession({ guestToken, deviceFingerprint: ensureDeviceFingerprint() });
    landingGuestToken.clear();
  } catch {
    // The entry stays.
  }
}
