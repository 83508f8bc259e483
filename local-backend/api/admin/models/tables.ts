import type { Route } from '../../../server/router.ts';
import { packageRoutes } from './packages.ts';
import { providerRoutes } from './providers.ts';
import { routingRoutes } from './routing.ts';

export const adminModelsTables: Route[][] = [
  // One a line, in alphabetical order.
  packageRoutes,
  providerRoutes,
  routingRoutes,
];
