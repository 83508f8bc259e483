import { nonEmptyText, text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';

export const readWorldbookCollection = shape({
  id: text,
  name: text,
  scope: text,
  targetGroupKey: nonEmptyText,
  targetCharacterId: nonEmptyText,
  priority: numberOrZero,
  tokenBudget: numberOrZero,
  enabled: flag,
});
export type WorldbookCollection = ReturnType<typeof readWorldbookCollection>;

export const readWorldbookEntry = shape({
  content: text,
  keys: texts,
  entryType: text,
  matchMode: text,
  collectionName: nonEmptyText,
  collectionScope: nonEmptyText,
  enabled: flag,
});
export type WorldbookEntry = ReturnType<typeof readWorldbookEntry>;

export const readWorldbookImport = shape({ imported: numberOrZero, detectedFormat: text });
export type WorldbookImport = ReturnType<typeof readWorldbookImport>;
