import type { Text } from '../../../../server/context.ts';

const PREVIEW_LENGTH = 500;
/** How much of a long text is shown before its first hit. */
const LEAD_IN = 40;

/** A term is plain text, whatever signs it holds; case doesn't matter. */
export const patternOf = (term: string): RegExp =>
  new RegExp(term.replaceAll(/[$()*+.?[\\\]^{|}]/g, String.raw`\$&`), 'gi');

export function excerptAround(text: string, place: number): string {
  const start = text.length > PREVIEW_LENGTH ? Math.max(0, place - LEAD_IN) : 0;
  const end = start + PREVIEW_LENGTH;
  return `${start > 0 ? '…' : ''}${text.slice(start, end)}${end < text.length ? '…' : ''}`;
}

export const maskTerms = (text: string, terms: readonly string[]): string =>
  terms.reduce((masked, term) => masked.replaceAll(patternOf(term), '***'), text);

export const maskText = (text: Text, terms: readonly string[]): Text =>
  typeof text === 'string' ? maskTerms(text, terms) : { zh: maskTerms(text.zh, terms), en: maskTerms(text.en, terms) };
