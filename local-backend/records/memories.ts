import type { IntentAnalysis, LongTermMemory, MidTermMemory, StyleHabits } from '#core/api/admin/memory.ts';
import { collection } from '../server/store.ts';

/** What a character has kept of a conversation, under that conversation's id. Only sample data: nothing here learns. */
interface Memory {
  id: string;
  characterId: string;
  midTerm: MidTermMemory;
  longTerm: LongTermMemory[];
  styleHabits: StyleHabits;
  intent: IntentAnalysis;
  bridgeSummary: string | null;
}

export const memories = collection<Memory>('memories', (memory) => memory.characterId);
