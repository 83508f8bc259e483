import type { FrameTable } from '../server/hub.ts';
import type { Route } from '../server/router.ts';
import { settings } from '../server/settings.ts';
import { accountRoutes } from './account.ts';
import { authRoutes } from './auth.ts';
import { deviceFrames, deviceRoutes } from './devices.ts';
import { messageRoutes } from './messages.ts';
import { notificationRoutes } from './notifications.ts';
import { onboardingRoutes } from './onboarding.ts';
import { testRoutes } from './test.ts';

export const routes: Route[] = [
  ...accountRoutes,
  ...authRoutes,
  ...deviceRoutes,
  ...messageRoutes,
  ...notificationRoutes,
  ...onboardingRoutes,
  ...(settings.forTests ? testRoutes : []),
];

export const frames: FrameTable = { ...deviceFrames };
