import { dashboardRoutes } from './dashboard/routes.ts';
import { errorMonitorRoutes } from './errorMonitor.ts';
import { memoryInspectorRoutes } from './memoryInspector.ts';
import { systemRoutes } from './system.ts';
import { traceRoutes } from './traces.ts';
import { qualityRoutes } from './quality.ts';

export const adminOperationsTables = [
  // One a line, in alphabetical order.
  dashboardRoutes,
  errorMonitorRoutes,
  memoryInspectorRoutes,
  qualityRoutes,
  systemRoutes,
  traceRoutes,
];
