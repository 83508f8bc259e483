import { randomSuffix } from '#chat/send/payload.ts';
import { openAudioDb, type VoiceUploadTask } from '#core/messages/audioDb.ts';
import { onLocalDataWipe } from '#core/session/logout.ts';

/*
 * Recordings made on this device: those that are still to be sent, and copies of the others, which play without being
 * loaded. Where the device has no room for them, nothing fails.
 */

const KEPT_COPIES = 200;
const LOCAL_PREFIX = 'voice_local_';

export const createLocalVoiceFileId = (): string => `${LOCAL_PREFIX}${Date.now()}_${randomSuffix(6)}`;

/** Whether a recording has this id on this device only. */
export const isLocalVoiceFileId = (fileId: string | null | undefined): fileId is string =>
  fileId?.startsWith(LOCAL_PREFIX) ?? false;

/** What is still to be sent, for a device that can't store it. */
const unsent = { recordings: new Map<string, Blob>(), tasks: new Map<string, VoiceUploadTask>() };
onLocalDataWipe(
  () => {
    unsent.recordings.clear();
    unsent.tasks.clear();
  },
  { isUnsent: true },
);

type AudioDb = Awaited<ReturnType<typeof openAudioDb>>;

async function tryStored<T>(work: (db: AudioDb) => Promise<T>): Promise<T | undefined> {
  try {
    return await work(await openAudioDb());
  } catch {
    return undefined;
  }
}

/** Keeps a recording under its file id; the oldest copies make room. */
export async function cacheAudio(fileId: string, blob: Blob): Promise<void> {
  await tryStored(async (db) => {
    const recording = { bytes: await blob.arrayBuffer(), type: blob.type, savedAt: Date.now() };
    const { store, done } = db.transaction('recordings', 'readwrite');
    const makeRoom = async () => {
      const copies = (await store.index('savedAt').getAllKeys()).filter((key) => !isLocalVoiceFileId(key));
      await Promise.all(copies.slice(0, -KEPT_COPIES).map((key) => store.delete(key)));
    };
    await Promise.all([store.put(recording, fileId), makeRoom(), done]);
  });
}

async function readBlob(fileId: string): Promise<Blob | null> {
  const kept = unsent.recordings.get(fileId);
  if (kept) return kept;
  const found = await tryStored((db) => db.get('recordings', fileId));
  return found ? new Blob([found.bytes], { type: found.type }) : null;
}

/** An address of the recording, which the caller revokes; null when this device doesn't have it. */
export async function getCachedBlobUrl(fileId: string): Promise<string | null> {
  const blob = await readBlob(fileId);
  return blob && URL.createObjectURL(blob);
}

/** Removes a recording that is no longer to be sent, and what is known of its upload. */
export async function evictUnsentRecording(localFileId: string): Promise<void> {
  unsent.recordings.delete(localFileId);
  unsent.tasks.delete(localFileId);
  await tryStored((db) => Promise.all([db.delete('recordings', localFileId), db.delete('uploadTasks', localFileId)]));
}

/** Removes the recordings that the service has too. */
export async function evictRecordingCopies(): Promise<void> {
  await tryStored(async (db) => {
    const copies = (await db.getAllKeys('recordings')).filter((key) => !isLocalVoiceFileId(key));
    await Promise.all(copies.map((key) => db.delete('recordings', key)));
  });
}

/** Where an upload keeps its recording and how far it has come. */
export const createStorageAdapter = () => ({
  async writeBlob(localFileId: string, blob: Blob): Promise<void> {
    unsent.recordings.set(localFileId, blob);
    await cacheAudio(localFileId, blob);
  },
  readBlob,
  async copyBlob(fromId: string, toId: string): Promise<void> {
    const blob = await readBlob(fromId);
    if (blob) await cacheAudio(toId, blob);
  },
  async writeTask(task: VoiceUploadTask): Promise<void> {
    unsent.tasks.set(task.localFileId, task);
    await tryStored((db) => db.put('uploadTasks', task));
  },
  readTask: async (localFileId: string): Promise<VoiceUploadTask | null> =>
    unsent.tasks.get(localFileId) ?? (await tryStored((db) => db.get('uploadTasks', localFileId))) ?? null,
});

export type VoiceStorage = ReturnType<typeof createStorageAdapter>;
