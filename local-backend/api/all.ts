import type { FrameTable } from '../server/hub.ts';
import type { Route } from '../server/router.ts';
import { accountRoutes } from './account.ts';
import { authRoutes } from './auth.ts';
import { deviceFrames, deviceRoutes } from './devices.ts';
import { messageRoutes } from './messages.ts';
import { notificationRoutes } from './notifications.ts';
import { onboardingRoutes } from './onboarding.ts';

export const routes: Route[] = [
  ...accountRoutes,
  ...authRoutes,
  ...deviceRoutes,
  ...messageRoutes,
  ...notificationRoutes,
  ...onboardingRoutes,
];

export const frames: FrameTable = { ...deviceFrames };
