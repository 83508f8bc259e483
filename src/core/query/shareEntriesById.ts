import { replaceEqualDeep } from '@tanstack/react-query';
import { isRecord } from '#core/lib/read.ts';

const idOf = (entry: unknown) => (isRecord(entry) ? entry.id : undefined);

/** Structural sharing for a list whose entries move: one that has not changed stays the same object, wherever it is. */
export function shareEntriesById(before: unknown, after: unknown): unknown {
  if (!Array.isArray(before) || !Array.isArray(after)) return after;
  const known = new Map(before.map((entry: unknown) => [idOf(entry), entry]));
  const shared = after.map((entry: unknown) => replaceEqualDeep(known.get(idOf(entry)), entry));
  const isSame = shared.length === before.length && shared.every((entry, index) => entry === before[index]);
  return isSame ? before : shared;
}
