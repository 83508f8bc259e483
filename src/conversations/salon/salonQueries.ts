import { skipOnboarding } from '#core/api/onboarding.ts';
import { onboardingQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';

/** Ends when the gates know of it: they would lead back here. */
export const skipOnboardingMutation = mutationOptions({
  mutationFn: () => skipOnboarding(),
  meta: { invalidates: [onboardingQueryKeys.all], awaitsRefetch: true },
});
