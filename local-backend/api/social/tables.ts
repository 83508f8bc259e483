import { feedRoutes } from './feed.ts';
import { feedbackRoutes } from './feedback.ts';
import { friendRoutes } from './friends.ts';
import { templateRoutes } from './templates.ts';

export const socialTables = [
  // One a line, in alphabetical order.
  feedbackRoutes,
  feedRoutes,
  friendRoutes,
  templateRoutes,
];
