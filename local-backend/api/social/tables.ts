import { feedRoutes } from './feed.ts';
import { friendRoutes } from './friends.ts';
import { templateRoutes } from './templates.ts';

export const socialTables = [
  // One a line, in alphabetical order.
  feedRoutes,
  friendRoutes,
  templateRoutes,
];
