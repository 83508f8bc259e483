import { feedRoutes } from './feed.ts';
import { friendRoutes } from './friends.ts';

export const socialTables = [
  // One a line, in alphabetical order.
  feedRoutes,
  friendRoutes,
];
