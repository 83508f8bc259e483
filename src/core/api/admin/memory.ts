import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, inField, listOf, recordOrNull, shape } from '#core/lib/shape.ts';

// The layers of what a character remembers. The service calls a conversation a session here.

export const readShortTermMemory = shape({
  messageCount: numberOrZero,
  updatedAt: nonEmptyText,
  messages: listOf(shape({ role: text, content: text })),
});
export type ShortTermMemory = ReturnType<typeof readShortTermMemory>;

export const readMidTermMemory = shape({ sourceMessageCount: numberOrZero, updatedAt: nonEmptyText, summary: text });
export type MidTermMemory = ReturnType<typeof readMidTermMemory>;

export const readLongTermMemory = shape({
  id: text,
  importance: numberOrZero,
  sourceType: text,
  updatedAt: text,
  content: text,
});
export type LongTermMemory = ReturnType<typeof readLongTermMemory>;

export const readStyleHabits = shape({
  expressions: listOf(shape({ id: text, situation: text, style: text })),
  jargons: listOf(shape({ id: text, term: text, meaning: text })),
});
export type StyleHabits = ReturnType<typeof readStyleHabits>;

const readIntent = shape({
  inferenceMethod: text,
  updatedAt: text,
  currentIntent: text,
  currentThought: text,
  nextStepTendency: text,
});
export type Intent = ReturnType<typeof readIntent>;

export const readIntentAnalysis = shape({
  conversationIntent: recordOrNull(readIntent),
  characterIntent: recordOrNull(readIntent),
});
export type IntentAnalysis = ReturnType<typeof readIntentAnalysis>;

const readSessionBridge = shape({
  sessionId: text,
  messageCount: numberOrZero,
  lastActiveAt: text,
  bridgeSummary: nonEmptyText,
});
export type SessionBridge = ReturnType<typeof readSessionBridge>;

export const readSessionBridges = inField('sessions', listOf(readSessionBridge));
