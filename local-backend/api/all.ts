import type { FrameTable } from '../server/hub.ts';
import type { Route } from '../server/router.ts';
import { settings } from '../server/settings.ts';
import { accountRoutes } from './account.ts';
import { approvalRoutes } from './approvals.ts';
import { authRoutes } from './auth.ts';
import { characterRoutes } from './characters.ts';
import { deviceFrames, deviceRoutes } from './devices.ts';
import { feedRoutes } from './feed.ts';
import { fileRoutes } from './files.ts';
import { friendRoutes } from './friends.ts';
import { groupRoutes } from './groups.ts';
import { visitorRoutes } from './guest.ts';
import { messageFrames, messageRoutes } from './messages.ts';
import { notificationRoutes } from './notifications.ts';
import { onboardingRoutes, preRegisterRoutes } from './onboarding.ts';
import { sessionRoutes } from './sessions.ts';
import { settingsRoutes } from './settings.ts';
import { newsRoutes, siteRoutes } from './site.ts';
import { stickerRoutes } from './stickers.ts';
import { testRoutes } from './test.ts';
import { trialRoutes } from './trial.ts';
import { voiceFrames, voiceRoutes } from './voice.ts';
import { wechatRoutes } from './wechat.ts';

export const routes: Route[] = [
  ...accountRoutes,
  ...approvalRoutes,
  ...authRoutes,
  ...characterRoutes,
  ...deviceRoutes,
  ...feedRoutes,
  ...fileRoutes,
  ...friendRoutes,
  ...groupRoutes,
  ...visitorRoutes,
  ...messageRoutes,
  ...notificationRoutes,
  ...preRegisterRoutes,
  ...onboardingRoutes,
  ...sessionRoutes,
  ...settingsRoutes,
  ...siteRoutes,
  ...newsRoutes,
  ...stickerRoutes,
  ...(settings.forTests ? testRoutes : []),
  ...trialRoutes,
  ...voiceRoutes,
  ...wechatRoutes,
];

export const frames: FrameTable = { ...deviceFrames, ...messageFrames, ...voiceFrames };
