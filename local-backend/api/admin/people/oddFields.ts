import { isRecord, type Loose } from '../../../server/read.ts';

// Other programs seldom write their files by the book. What can't be read counts as absent.

const isPlain = (value: unknown): value is string | number | boolean =>
  ['string', 'number', 'boolean'].includes(typeof value);

export const oddRecord = (value: unknown): Loose => (isRecord(value) ? value : {});

export const oddText = (value: unknown): string => (isPlain(value) ? String(value) : '');

/** Some keep a list as an object, by number. */
export const oddList = (value: unknown): unknown[] => (Array.isArray(value) ? value : Object.values(oddRecord(value)));

export const oddRecords = (value: unknown): Loose[] => oddList(value).filter(isRecord);

/** Some keep a list of words as one text. */
export const oddTexts = (value: unknown): string[] =>
  (typeof value === 'string' ? value.split(/[,，]/) : oddList(value))
    .map((each) => oddText(each).trim())
    .filter(Boolean);

export function oddNumber(value: unknown): number | undefined {
  const number = oddText(value).trim() ? Number(value) : NaN;
  return Number.isFinite(number) ? number : undefined;
}

export const oddFlag = (value: unknown, otherwise: boolean): boolean =>
  isPlain(value) ? !['', '0', 'false'].includes(String(value)) : otherwise;
