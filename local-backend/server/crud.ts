import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { timeText } from './context.ts';
import { refuse } from './refusal.ts';
import type { Collection } from './store.ts';

/** What the service itself writes into a record. */
export interface Stamps {
  id: string;
  createdAt: string;
  updatedAt: string;
}

export function createRecord<T extends Stamps>(records: Collection<T>, fields: NoInfer<Omit<T, keyof Stamps>>): T {
  const createdAt = timeText();
  const stamps: Stamps = { id: randomUUID(), createdAt, updatedAt: createdAt };
  // TypeScript can't tell that the two halves of a type parameter make a whole.
  return records.put({ ...fields, ...stamps } as T);
}

/** Changes the given fields only; a 404 when there is no such record. */
export const changeRecord = <T extends Stamps>(records: Collection<T>, id: string, changes: NoInfer<Partial<T>>): T =>
  records.patch(id, { ...changes, updatedAt: timeText() });

/** A 404 when there is no such record. */
export const deleteRecord = <T extends { id: string }>(records: Collection<T>, id: string): void =>
  records.delete(records.need(id).id);

/** A record of this user; for anybody else it doesn't exist. */
export function ownRecord<T extends { id: string; userId: string }>(
  records: Collection<T>,
  user: { id: string },
  id: string,
): T {
  const record = records.get(id);
  return record?.userId === user.id ? record : refuse(404, 'NOT_FOUND');
}

export const NewOrder = v.object({ items: v.array(v.object({ id: v.string(), sortOrder: v.number() })) });

/** Changes nothing when one of the records is gone. */
export function reorderRecords<T extends { id: string; sortOrder: number }>(
  records: Collection<T>,
  { items }: v.InferOutput<typeof NewOrder>,
): void {
  const moved = items.map(({ id, sortOrder }) => ({ ...records.need(id), sortOrder }));
  for (const record of moved) records.put(record);
}
