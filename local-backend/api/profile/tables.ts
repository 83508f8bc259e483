import { accountRoutes } from './account.ts';
import { apiConfigRoutes } from './apiConfig.ts';
import { deviceRoutes } from './devices.ts';
import { lifeRoutes } from './life.ts';
import { notificationRoutes } from './notifications.ts';
import { promptModeRoutes } from './promptModes.ts';
import { publicProfileRoutes } from './publicProfiles.ts';
import { settingsRoutes } from './settings.ts';

export const profileTables = [
  // One a line, in alphabetical order.
  accountRoutes,
  apiConfigRoutes,
  deviceRoutes,
  lifeRoutes,
  notificationRoutes,
  promptModeRoutes,
  publicProfileRoutes,
  settingsRoutes,
];
