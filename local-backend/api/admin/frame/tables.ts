import type { Route } from '../../../server/router.ts';

export const adminFrameTables: Route[][] = [
  // One a line, in alphabetical order.
];
