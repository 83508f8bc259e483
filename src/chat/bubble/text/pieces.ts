import { createElement, Fragment, type ReactNode } from 'react';

/** Cuts a text at every match of a global pattern: matches become pieces, what lies between them stays text. */
export function cutText<T>(
  text: string,
  pattern: RegExp,
  piece: (match: RegExpMatchArray) => T | undefined,
): (string | T)[] {
  const cut: (string | T)[] = [];
  let end = 0;
  for (const match of text.matchAll(pattern)) {
    const made = piece(match);
    if (made === undefined) continue;
    if (match.index > end) cut.push(text.slice(end, match.index));
    cut.push(made);
    end = match.index + match[0].length;
  }
  if (end < text.length || cut.length === 0) cut.push(text.slice(end));
  return cut;
}

/** The parts of a text that blank lines set apart, without the empty ones. */
export const splitParagraphs = (text: string): string[] =>
  text
    .split(/\r?\n\s*\n/)
    .map((paragraph) => paragraph.trim())
    .filter(Boolean);

/** Renders pieces side by side. They never change places, so they need no keys. */
export const inline = (pieces: readonly ReactNode[]): ReactNode => createElement(Fragment, null, ...pieces);
