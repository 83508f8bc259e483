import { expect, it, onTestFinished, vi } from 'vitest';
import { sendFeedEvents } from '#core/api/feed.ts';
import { createFeedEventTracker } from './useFeedEventTracker.ts';

vi.mock('#core/api/feed.ts');

it('events leave in batches, each view once, also after a batch that failed', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const send = vi.mocked(sendFeedEvents).mockRejectedValue(new Error('offline'));
  const { trackView, trackClick } = createFeedEventTracker();
  for (let round = 0; round < 2; round++) {
    trackView('a');
    await vi.advanceTimersByTimeAsync(400);
    trackClick('a');
    await vi.advanceTimersByTimeAsync(600);
  }
  expect(send.mock.calls.map(([events]) => events.map(({ type }) => type))).toEqual([['view', 'click'], ['click']]);
});
