import { accountRoutes } from './account.ts';
import { deviceRoutes } from './devices.ts';
import { notificationRoutes } from './notifications.ts';
import { settingsRoutes } from './settings.ts';

export const profileTables = [
  // One a line, in alphabetical order.
  accountRoutes,
  deviceRoutes,
  notificationRoutes,
  settingsRoutes,
];
