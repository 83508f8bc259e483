import { useState } from 'react';
import { sendFeedEvents, type FeedEvent } from '#core/api/feed.ts';

const BATCH_MS = 500;

export function createFeedEventTracker() {
  const viewed = new Set<string>();
  const queue: FeedEvent[] = [];
  const flush = () => void sendFeedEvents(queue.splice(0)).catch(() => {});

  function track(type: FeedEvent['type'], itemId: string): void {
    if (type === 'view') {
      if (viewed.has(itemId)) return;
      viewed.add(itemId);
    }
    if (queue.length === 0) setTimeout(flush, BATCH_MS);
    queue.push({ type, itemId });
  }

  return {
    track,
    trackView: (itemId: string) => track('view', itemId),
    trackClick: (itemId: string) => track('click', itemId),
    trackLike: (itemId: string) => track('like', itemId),
  };
}

/** Tells the feed's ranking what the user saw and opened, in batches. An item is seen once in the life of a page. */
export const useFeedEventTracker = () => useState(createFeedEventTracker)[0];
