import type { DBSchema } from 'idb';
import { openDatabase } from '#core/device/database.ts';

/** A recording on its way to the service. */
export interface VoiceUploadTask {
  /** The id of the recording until the service has given it one. */
  localFileId: string;
  filename: string;
  mimeType: string;
  durationMs: number;
  status: 'pending' | 'uploading' | 'uploaded' | 'needs_manual_action';
  /** The attempt that comes next; once uploaded, the one that did it. */
  retryCount: number;
  createdAt: string;
  updatedAt: string;
  remoteFileId?: string;
  remoteUrl?: string;
  lastError?: string;
}

interface AudioSchema extends DBSchema {
  /** By the id under which the service has the file, or by the local one. */
  recordings: {
    key: string;
    value: { bytes: ArrayBuffer; type: string; savedAt: number };
    indexes: { savedAt: number };
  };
  uploadTasks: { key: string; value: VoiceUploadTask };
}

/** What the user has recorded on this device. */
export const openAudioDb = openDatabase<AudioSchema>('vesk-audio', 2, (db) => {
  if (!db.objectStoreNames.contains('recordings')) db.createObjectStore('recordings').createIndex('savedAt', 'savedAt');
  if (!db.objectStoreNames.contains('uploadTasks')) db.createObjectStore('uploadTasks', { keyPath: 'localFileId' });
});
