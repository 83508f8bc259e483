import { adminCursorQuery } from '#admin/frame/data/adminCursorQuery.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import {
  readIntentAnalysis,
  readLongTermMemory,
  readMidTermMemory,
  readSessionBridges,
  readShortTermMemory,
  readStyleHabits,
} from '#core/api/admin/memory.ts';

type Id = string | null;

const LONG_TERM_PAGE_SIZE = 30;

const layer = (name: string, subject: unknown) =>
  ({
    key: ['admin', 'memory-inspector', name, subject],
    path: `/v1/admin/memory-inspector/${name}`,
  }) as const;

export const useShortTermMemory = adminQuery((sessionId: Id) => ({
  ...layer('short-term', sessionId),
  params: { sessionId },
  read: readShortTermMemory,
  enabled: sessionId !== null,
  staleTime: 15_000,
}));

export const useMidTermMemory = adminQuery((sessionId: Id) => ({
  ...layer('mid-term', sessionId),
  params: { sessionId },
  read: readMidTermMemory,
  enabled: sessionId !== null,
  staleTime: 15_000,
}));

export const useLongTermMemories = adminCursorQuery((characterId: Id) => {
  const params = { limit: LONG_TERM_PAGE_SIZE, characterId };
  return { ...layer('long-term', params), params, readRow: readLongTermMemory };
});

export const useStyleHabits = adminQuery((characterId: Id) => ({
  ...layer('style-habits', characterId),
  params: { characterId },
  read: readStyleHabits,
  enabled: characterId !== null,
}));

export const useIntentAnalysis = adminQuery((characterId: Id, sessionId: Id) => ({
  ...layer('intent', { characterId, sessionId }),
  params: { characterId, sessionId },
  read: readIntentAnalysis,
  enabled: characterId !== null || sessionId !== null,
  staleTime: 10_000,
}));

export const useSessionBridges = adminQuery((characterId: Id) => ({
  ...layer('sessions', characterId),
  params: { characterId },
  read: readSessionBridges,
  enabled: characterId !== null,
}));
