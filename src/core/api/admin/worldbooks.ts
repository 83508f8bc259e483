import { filledText, text, texts } from '#core/lib/read.ts';
import { amount, flag, shape } from '#core/lib/shape.ts';

export const readWorldbookCollection = shape({
  id: text,
  name: text,
  scope: text,
  targetGroupKey: filledText,
  targetCharacterId: filledText,
  priority: amount,
  tokenBudget: amount,
  enabled: flag,
});
export type WorldbookCollection = ReturnType<typeof readWorldbookCollection>;

export const readWorldbookEntry = shape({
  content: text,
  keys: texts,
  entryType: text,
  matchMode: text,
  collectionName: filledText,
  collectionScope: filledText,
  enabled: flag,
});
export type WorldbookEntry = ReturnType<typeof readWorldbookEntry>;

export const readWorldbookImport = shape({ imported: amount, detectedFormat: text });
export type WorldbookImport = ReturnType<typeof readWorldbookImport>;
