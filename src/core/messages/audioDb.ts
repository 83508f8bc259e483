import type { DBSchema } from 'idb';
import { openDatabase } from '#core/device/database.ts';

interface AudioSchema extends DBSchema {
  /** By the id under which the service has the file. */
  recordings: {
    key: string;
    value: { bytes: ArrayBuffer; type: string; savedAt: number };
    indexes: { savedAt: number };
  };
}

/** What the user has recorded on this device. */
export const openAudioDb = openDatabase<AudioSchema>('vesk-audio', 1, (db) => {
  db.createObjectStore('recordings').createIndex('savedAt', 'savedAt');
});
