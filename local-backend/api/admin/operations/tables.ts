import type { Route } from '../../../server/router.ts';

export const adminOperationsTables: Route[][] = [
  // One a line, in alphabetical order.
];
