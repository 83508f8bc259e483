import type { MessageVerdict } from '#core/api/admin/verdicts.ts';
import { collection } from '../server/store.ts';

/** How staff have judged a reply, under the id of that message. */
export const annotations = collection<{ id: string; verdict: MessageVerdict; note: string | null; byUserId: string }>(
  'annotations',
);
