import { expect, test, vi } from 'vitest';
import { cacheAudio, getCachedBlobUrl } from './audioCache.ts';
import 'fake-indexeddb/auto';

test('recordings stay as they are, the newest two hundred of them', async () => {
  const opened = vi.spyOn(URL, 'createObjectURL');
  await cacheAudio('oldest', new Blob(['a'], { type: 'audio/mp4' }));
  await getCachedBlobUrl('oldest');
  expect(opened).toHaveBeenCalledWith(expect.objectContaining({ type: 'audio/mp4' }));

  let now = Date.now();
  vi.spyOn(Date, 'now').mockImplementation(() => ++now);
  for (let i = 0; i < 200; i++) await cacheAudio(`f${i}`, new Blob(['b']));
  expect(await getCachedBlobUrl('oldest')).toBeNull();
  expect(await getCachedBlobUrl('f0')).toMatch(/^blob:/);
});
