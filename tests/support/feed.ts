import type { Page } from '@playwright/test';
import type { FreshUser } from '../../local-backend/api/test.ts';
import type { FeedPost, NewFeedPost } from '../../src/core/api/feed.ts';

/** Writes a post through the service. */
export async function publish(page: Page, author: FreshUser, fields: Partial<NewFeedPost>): Promise<FeedPost> {
  const answer = await page.request.post('/api/v2/feed/posts', {
    headers: { Authorization: `Bearer ${author.accessToken}` },
    data: { visibility: 'circle', ...fields },
  });
  return ((await answer.json()) as { post: FeedPost }).post;
}
