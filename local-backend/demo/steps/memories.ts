/*
 * Stores the sample memories under the id of the main conversation between the user and the
 * character. Conversations therefore have to exist first: a sample whose pair has none is dropped
 * without an error.
 */
import * as v from 'valibot';
import { findMainConversation } from '../../records/conversations.ts';
import { memories } from '../../records/memories.ts';
import { demoList, demoTime } from '../read.ts';

const text = v.string();

/**
 * The field has to be present in a sample, but null is accepted for an intent that isn't there.
 */
const Intent = v.nullable(
  v.object({
    inferenceMethod: text,
    updatedAt: demoTime,
    currentIntent: text,
    currentThought: text,
    nextStepTendency: text,
  }),
);

const SampleMemory = v.object({
  userId: text,
  characterId: text,
  midTerm: v.object({ sourceMessageCount: v.number(), updatedAt: demoTime, summary: text }),
  longTerm: v.array(
    v.object({ id: text, importance: v.number(), sourceType: text, updatedAt: demoTime, content: text }),
  ),
  styleHabits: v.object({
    expressions: v.array(v.object({ id: text, situation: text, style: text })),
    jargons: v.array(v.object({ id: text, term: text, meaning: text })),
  }),
  intent: v.object({ conversationIntent: Intent, characterIntent: Intent }),
  sessions: v.array(v.object({ bridgeSummary: v.nullable(text) })),
});

export function loadMemories(): void {
  // The user and the sessions stay out of the record. Just the first session's bridge summary is
  // kept, and an empty session list gives null.
  for (const { userId, sessions, ...memory } of demoList('life', 'memories', SampleMemory)) {
    const conversation = findMainConversation(userId, { kind: 'agent', id: memory.characterId });
    if (conversation)
      memories.put({ ...memory, id: conversation.id, bridgeSummary: sessions[0]?.bridgeSummary ?? null });
  }
}
