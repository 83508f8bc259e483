import type { DBSchema } from 'idb';
import { openDatabase } from '#core/device/database.ts';

const LOCAL_CHARACTER_DB_NAME = 'vesk-local-characters';
const LOCAL_CHARACTER_DB_VERSION = 1;

/** A character that never leaves this device. Times are epoch milliseconds. */
interface LocalCharacterRecord {
  id: string;
  displayName: string;
  avatarUrl: string | null;
  settingPrompt: string;
  firstMessageContent: string | null;
  createdAt: number;
  updatedAt: number;
}

interface LocalCharacterSchema extends DBSchema {
  characters: { key: string; value: LocalCharacterRecord };
  messages: {
    key: string;
    value: { id: string; characterId: string; createdAt: number };
    indexes: { by_character: string; by_character_time: [string, number] };
  };
}

const openLocalCharacterDb = openDatabase<LocalCharacterSchema>(
  LOCAL_CHARACTER_DB_NAME,
  LOCAL_CHARACTER_DB_VERSION,
  (db) => {
    db.createObjectStore('characters', { keyPath: 'id' });
    const messages = db.createObjectStore('messages', { keyPath: 'id' });
    messages.createIndex('by_character', 'characterId');
    messages.createIndex('by_character_time', ['characterId', 'createdAt']);
  },
);

export function newLocalCharacter(typed: { name: string; setting: string; openingLine: string }): LocalCharacterRecord {
  const now = Date.now();
  return {
    id: `local-${now}-${Math.random().toString(36).slice(2, 8)}`,
    displayName: typed.name.trim(),
    avatarUrl: null,
    settingPrompt: typed.setting.trim(),
    firstMessageContent: typed.openingLine.trim() || null,
    createdAt: now,
    updatedAt: now,
  };
}

export async function saveLocalCharacter(character: LocalCharacterRecord): Promise<void> {
  const db = await openLocalCharacterDb();
  await db.put('characters', character);
}
