import { dashboardRoutes } from './dashboard/routes.ts';

export const adminOperationsTables = [
  // One a line, in alphabetical order.
  dashboardRoutes,
];
