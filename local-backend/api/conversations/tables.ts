import { groupRoutes } from './groups.ts';
import { optionRoutes } from './options.ts';
import { sessionRoutes } from './sessions.ts';
import { wechatRoutes } from './wechat.ts';

export const conversationsTables = [
  // One a line, in alphabetical order.
  groupRoutes,
  optionRoutes,
  sessionRoutes,
  wechatRoutes,
];
