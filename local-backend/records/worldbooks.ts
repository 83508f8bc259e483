import * as v from 'valibot';
import type { WorldbookCollection } from '#core/api/admin/worldbooks.ts';
import { nonEmptyText } from '../server/schemas.ts';
import { collection } from '../server/store.ts';

export const worldbookScopes = ['global', 'group', 'character'] as const;

/** An entry as our own files hold it. */
export const EntryFields = v.object({
  content: nonEmptyText('条目缺少内容'),
  keys: v.optional(v.array(v.string()), []),
  entryType: v.optional(v.picklist(['lore', 'example', 'inspiration']), 'lore'),
  matchMode: v.optional(v.string(), 'keyword'),
  enabled: v.optional(v.boolean(), true),
});

type Entry = v.InferOutput<typeof EntryFields> & { id: string; collectionId: string };

export const worldbooks = collection<WorldbookCollection>('worldbooks');
export const worldbookEntries = collection<Entry>('worldbook-entries', ({ collectionId }) => collectionId);
