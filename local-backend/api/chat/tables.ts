import { approvalRoutes } from './approvals.ts';
import { messageRoutes } from './messages.ts';
import { stickerRoutes } from './stickers.ts';
import { voiceRoutes } from './voice.ts';

export const chatTables = [
  // One a line, in alphabetical order.
  approvalRoutes,
  messageRoutes,
  stickerRoutes,
  voiceRoutes,
];
