import { filledText, text } from '#core/lib/read.ts';
import { flag, listOf, recordOrNull, shape } from '#core/lib/shape.ts';

export const readTakeoverConversation = shape({
  id: text,
  type: text,
  name: filledText,
  avatarUrl: filledText,
  createdAt: text,
  lastMsgAt: filledText,
  lastMessagePreview: filledText,
  character: recordOrNull(shape({ id: text, name: text, avatarUrl: filledText })),
  members: listOf(shape({ characterId: text, characterName: text, avatarUrl: filledText })),
  user: shape({ nickname: filledText, phone: filledText, email: filledText, avatarUrl: filledText }),
  aiPaused: flag,
  isUserOnline: flag,
  latestHeartbeatAt: filledText,
  channelType: text,
  sessionMode: text,
});
export type TakeoverConversation = ReturnType<typeof readTakeoverConversation>;

export const readTakeoverMessage = shape({
  id: text,
  role: text,
  sourceType: filledText,
  senderName: filledText,
  createdAt: text,
  content: text,
});
export type TakeoverMessage = ReturnType<typeof readTakeoverMessage>;
