import type { Route } from '../../../server/router.ts';

export const adminModelsTables: Route[][] = [
  // One a line, in alphabetical order.
];
