import { userRoutes } from '../server/router.ts';

export const onboardingRoutes = userRoutes({
  'GET /onboarding/gate-decision': ({ user }) => user.gate,
});
