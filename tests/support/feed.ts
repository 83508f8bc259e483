import type { Page } from '@playwright/test';
import type { FreshUser } from '../../local-backend/api/test.ts';
import type { FeedPost, NewFeedPost } from '../../src/core/api/feed.ts';
import { requestsOf } from './api.ts';

/** Writes a post through the service. */
export async function publish(page: Page, author: FreshUser, fields: Partial<NewFeedPost>): Promise<FeedPost> {
  return (await requestsOf(page, author)('POST /v2/feed/posts', { visibility: 'circle', ...fields })).post;
}
