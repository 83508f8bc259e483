import { analyticsRoutes } from './analytics.ts';
import { inspectorRoutes } from './inspector.ts';
import { packageRoutes } from './packages.ts';
import { providerRoutes } from './providers.ts';
import { quotaRoutes } from './quota.ts';
import { routingRoutes } from './routing.ts';
import { toolRoutes } from './tools.ts';
import { usageRoutes } from './usage.ts';

export const adminModelsTables = [
  // One a line, in alphabetical order.
  analyticsRoutes,
  inspectorRoutes,
  packageRoutes,
  providerRoutes,
  quotaRoutes,
  routingRoutes,
  toolRoutes,
  usageRoutes,
];
