import { dashboardRoutes } from './dashboard/routes.ts';
import { errorMonitorRoutes } from './errorMonitor.ts';
import { memoryInspectorRoutes } from './memoryInspector.ts';
import { smtpRoutes } from './smtp.ts';
import { systemRoutes } from './system.ts';
import { traceRoutes } from './traces.ts';
import { qualityRoutes } from './quality.ts';
import { deviceAdminRoutes } from './devices.ts';
import { fileBundleRoutes } from './files/bundles.ts';
import { objectStorageRoutes } from './files/storage.ts';

export const adminOperationsTables = [
  // One a line, in alphabetical order.
  dashboardRoutes,
  deviceAdminRoutes,
  errorMonitorRoutes,
  fileBundleRoutes,
  memoryInspectorRoutes,
  objectStorageRoutes,
  qualityRoutes,
  smtpRoutes,
  systemRoutes,
  traceRoutes,
];
