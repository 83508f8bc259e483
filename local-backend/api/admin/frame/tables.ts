import { entityRoutes } from './entities.ts';

export const adminFrameTables = [
  // One a line, in alphabetical order.
  entityRoutes,
];
