import { campaignAdminRoutes } from './campaigns.ts';
import { dashboardRoutes } from './dashboard/routes.ts';
import { deviceAdminRoutes } from './devices.ts';
import { errorMonitorRoutes } from './errorMonitor.ts';
import { featureFlagRoutes } from './featureFlags.ts';
import { feedbackAdminRoutes } from './feedback.ts';
import { fileBundleRoutes } from './files/bundles.ts';
import { objectStorageRoutes } from './files/storage.ts';
import { inviteRoutes } from './invites.ts';
import { memoryInspectorRoutes } from './memoryInspector.ts';
import { qualityRoutes } from './quality.ts';
import { smtpRoutes } from './smtp.ts';
import { systemRoutes } from './system.ts';
import { traceRoutes } from './traces.ts';

export const adminOperationsTables = [
  // One a line, in alphabetical order.
  campaignAdminRoutes,
  dashboardRoutes,
  deviceAdminRoutes,
  errorMonitorRoutes,
  featureFlagRoutes,
  feedbackAdminRoutes,
  fileBundleRoutes,
  inviteRoutes,
  memoryInspectorRoutes,
  objectStorageRoutes,
  qualityRoutes,
  smtpRoutes,
  systemRoutes,
  traceRoutes,
];
