import { nonEmptyText, text } from '#core/lib/read.ts';
import { flag, listOf, recordOrNull, shape } from '#core/lib/shape.ts';

export const readTakeoverConversation = shape({
  id: text,
  type: text,
  name: nonEmptyText,
  avatarUrl: nonEmptyText,
  createdAt: text,
  lastMsgAt: nonEmptyText,
  lastMessagePreview: nonEmptyText,
  character: recordOrNull(shape({ id: text, name: text, avatarUrl: nonEmptyText })),
  members: listOf(shape({ characterId: text, characterName: text, avatarUrl: nonEmptyText })),
  user: shape({ nickname: nonEmptyText, phone: nonEmptyText, email: nonEmptyText, avatarUrl: nonEmptyText }),
  aiPaused: flag,
  isUserOnline: flag,
  latestHeartbeatAt: nonEmptyText,
  channelType: text,
  sessionMode: text,
});
export type TakeoverConversation = ReturnType<typeof readTakeoverConversation>;

export const readTakeoverMessage = shape({
  id: text,
  role: text,
  sourceType: nonEmptyText,
  senderName: nonEmptyText,
  createdAt: text,
  content: text,
});
export type TakeoverMessage = ReturnType<typeof readTakeoverMessage>;
