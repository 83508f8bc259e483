import type { Page } from '@playwright/test';
import { requestsOf } from './api.ts';

export async function storeDraft(page: Page, user: { accessToken: string }, fields: object) {
  const ask = requestsOf(page, user);
  const { draft } = await ask('POST /character-drafts', { mode: 'create' });
  await ask(`PATCH /character-drafts/${draft.id}`, fields);
}

export async function storedDraft(page: Page, user: { accessToken: string }): Promise<unknown> {
  return (await requestsOf(page, user)('GET /character-drafts/latest-open?mode=create')).draft?.payload ?? null;
}
