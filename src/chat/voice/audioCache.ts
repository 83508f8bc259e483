import { openAudioDb } from '#core/messages/audioDb.ts';

/*
 * Recordings made on this device play without being loaded. They are copies: where the device has no room for them,
 * nothing fails.
 */

const KEPT_RECORDINGS = 200;

/** Keeps a recording under its file id; the oldest make room. */
export async function cacheAudio(fileId: string, blob: Blob): Promise<void> {
  try {
    const recording = { bytes: await blob.arrayBuffer(), type: blob.type, savedAt: Date.now() };
    const { store, done } = (await openAudioDb()).transaction('recordings', 'readwrite');
    const makeRoom = async () => {
      const oldestFirst = await store.index('savedAt').getAllKeys();
      await Promise.all(oldestFirst.slice(0, -KEPT_RECORDINGS).map((key) => store.delete(key)));
    };
    await Promise.all([store.put(recording, fileId), makeRoom(), done]);
  } catch {
    // It is loaded when it is played.
  }
}

/** An address of the recording, which the caller revokes; null when this device doesn't have it. */
export async function getCachedBlobUrl(fileId: string): Promise<string | null> {
  try {
    const found = await (await openAudioDb()).get('recordings', fileId);
    return found ? URL.createObjectURL(new Blob([found.bytes], { type: found.type })) : null;
  } catch {
    return null;
  }
}
