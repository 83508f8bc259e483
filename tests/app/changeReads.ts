import type { Page } from '@playwright/test';

/** What becomes of the answer to every read. */
export interface ReadChanges {
  isRefused?: boolean;
  /** Takes the place of every text that people write. */
  text?: unknown;
  /** Takes the place of every address of an image, a file or a link. */
  address?: unknown;
  areListsEmpty?: boolean;
}

/** In the page and not by `page.route`, which sends every request through the test and turns the browser's cache off. */
export const changeReads = (page: Page, changes: ReadChanges) => page.addInitScript(wrapFetch, changes);

function wrapFetch(changes: ReadChanges): void {
  // Without these nobody gets as far as a page.
  const sessionReads = /\/api\/(users\/me$|auth\/|.*gate-decision)/;
  const textFields =
    /(nickname|^name|(display|character|original|file|user|owner|author|sender|group)name|userlabel|title|content|preview|description|intro|tagline|persona|prompt|remark|note|^text|summary|tags)$/i;
  const addressFields = /(url|link|href)s?$/i;

  function change(name: string, value: unknown): unknown {
    if (Array.isArray(value)) return changes.areListsEmpty ? [] : value.map((item) => change(name, item));
    if ('text' in changes && typeof value === 'string' && textFields.test(name)) return changes.text;
    const isAddress = addressFields.test(name) && (typeof value === 'string' || value === null);
    return 'address' in changes && isAddress ? changes.address : value;
  }

  const send = window.fetch;
  window.fetch = async (address, options) => {
    const isRead = (options?.method ?? 'GET') === 'GET' && typeof address === 'string' && address.includes('/api/');
    if (!isRead || sessionReads.test(address)) return send(address, options);
    if (changes.isRefused) return Response.json({ message: 'Refused' }, { status: 409 });
    const answer = await send(address, options);
    if (!answer.ok || !answer.headers.get('content-type')?.includes('json')) return answer;
    return Response.json(JSON.parse(await answer.text(), change));
  };
}
