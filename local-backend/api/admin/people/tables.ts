import { userAdminRoutes } from './users.ts';

export const adminPeopleTables = [
  // One a line, in alphabetical order.
  userAdminRoutes,
];
