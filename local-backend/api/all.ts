import type { FrameTable } from '../server/hub.ts';
import type { Route } from '../server/router.ts';
import { settings } from '../server/settings.ts';
import { adminFrameTables } from './admin/frame/tables.ts';
import { adminModelsTables } from './admin/models/tables.ts';
import { adminOperationsTables } from './admin/operations/tables.ts';
import { adminPeopleTables } from './admin/people/tables.ts';
import { authTables } from './auth/tables.ts';
import { charactersTables } from './characters/tables.ts';
import { messageFrames } from './chat/messages.ts';
import { chatTables } from './chat/tables.ts';
import { voiceFrames } from './chat/voice.ts';
import { conversationsTables } from './conversations/tables.ts';
import { coreTables } from './core/tables.ts';
import { deviceFrames } from './profile/devices.ts';
import { profileTables } from './profile/tables.ts';
import { socialTables } from './social/tables.ts';
import { testRoutes } from './test.ts';

export const routes: Route[] = [
  ...adminFrameTables,
  ...adminModelsTables,
  ...adminOperationsTables,
  ...adminPeopleTables,
  ...authTables,
  ...charactersTables,
  ...chatTables,
  ...conversationsTables,
  ...coreTables,
  ...profileTables,
  ...socialTables,
  settings.forTests ? testRoutes : [],
].flat();

export const frames: FrameTable = { ...deviceFrames, ...messageFrames, ...voiceFrames };
