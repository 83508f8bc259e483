import * as v from 'valibot';
import type { AdminCursorPage } from '#core/api/admin/lists.ts';
import type {
  IntentAnalysis,
  LongTermMemory,
  MidTermMemory,
  SessionBridge,
  ShortTermMemory,
  StyleHabits,
} from '#core/api/admin/memory.ts';
import { recentMessages } from '../../../characters/prompt.ts';
import { agentIdOf, conversations, type Conversation } from '../../../records/conversations.ts';
import { memories } from '../../../records/memories.ts';
import { messages, fullTextOf } from '../../../records/messages.ts';
import { cursorPage, cursorParams } from '../../../server/paging.ts';
import { staffRoutes } from '../../../server/router.ts';

const MAX_SESSIONS = 50;

const OfSession = v.object({ sessionId: v.string() });
const OfCharacter = v.object({ characterId: v.string() });

function sessionBridge({ id, createdAt }: Conversation): SessionBridge {
  const history = messages.of(id);
  return {
    sessionId: id,
    messageCount: history.length,
    lastActiveAt: history.at(-1)?.createdAt ?? createdAt,
    bridgeSummary: memories.get(id)?.bridgeSummary ?? null,
  };
}

export const memoryInspectorRoutes = staffRoutes({
  'GET /v1/admin/memory-inspector/short-term': ({ readQuery }): ShortTermMemory => {
    const recent = recentMessages(messages.of(conversations.need(readQuery(OfSession).sessionId).id));
    return {
      messageCount: recent.length,
      updatedAt: recent.at(-1)?.createdAt ?? null,
      messages: recent.map((message) => ({
        role: message.sender.kind === 'user' ? 'user' : 'assistant',
        content: fullTextOf(message),
      })),
    };
  },

  'GET /v1/admin/memory-inspector/mid-term': ({ readQuery }): MidTermMemory =>
    memories.get(readQuery(OfSession).sessionId)?.midTerm ?? { sourceMessageCount: 0, updatedAt: null, summary: '' },

  'GET /v1/admin/memory-inspector/long-term': ({ readQuery }): AdminCursorPage<LongTermMemory> => {
    const { characterId, ...paging } = readQuery(v.object({ ...cursorParams, characterId: v.optional(v.string()) }));
    const found = (characterId ? memories.of(characterId) : memories.all())
      .flatMap(({ longTerm }) => longTerm)
      .toSorted((a, b) => b.importance - a.importance);
    const { items, nextCursor, hasMore } = cursorPage(found, paging);
    return { data: items, pagination: { next_cursor: nextCursor, has_more: hasMore } };
  },

  'GET /v1/admin/memory-inspector/style-habits': ({ readQuery }): StyleHabits => {
    const habits = memories.of(readQuery(OfCharacter).characterId).map(({ styleHabits }) => styleHabits);
    return {
      expressions: habits.flatMap(({ expressions }) => expressions),
      jargons: habits.flatMap(({ jargons }) => jargons),
    };
  },

  'GET /v1/admin/memory-inspector/intent': ({ readQuery }): IntentAnalysis => {
    const { sessionId, characterId = '' } = readQuery(
      v.partial(v.object({ ...OfSession.entries, ...OfCharacter.entries })),
    );
    return {
      conversationIntent: memories.get(sessionId)?.intent.conversationIntent ?? null,
      characterIntent: memories.of(characterId).at(-1)?.intent.characterIntent ?? null,
    };
  },

  'GET /v1/admin/memory-inspector/sessions': ({ readQuery }): { sessions: SessionBridge[] } => {
    const { characterId } = readQuery(OfCharacter);
    const sessions = conversations
      .all()
      .filter((conversation) => agentIdOf(conversation) === characterId)
      .map(sessionBridge)
      .toSorted((a, b) => b.lastActiveAt.localeCompare(a.lastActiveAt));
    return { sessions: sessions.slice(0, MAX_SESSIONS) };
  },
});
