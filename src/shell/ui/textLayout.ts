interface ClampOptions {
  /** "normal" runs white space together, "pre-wrap" keeps the line breaks of the text. @reserved */
  whiteSpace?: 'normal' | 'pre-wrap';
  ellipsis?: string;
}

interface ClampedText {
  text: string;
  lineCount: number;
  wasClamped: boolean;
}

const CACHE_SIZE = 2000;
const clamped = new Map<string, ClampedText>();

/** A text breaks at spaces and between Chinese characters, but never before a closing mark. */
const wholeParts =
  /\s+|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}][、。，．！？；：）》」』】〉”’…ー]*|[^\s\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]+/gu;

let segmenter: Intl.Segmenter | undefined;

function splitGraphemes(text: string): string[] {
  // Firefox has had it since version 125.
  if (!('Segmenter' in Intl)) return Array.from(text);
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}

let context: CanvasRenderingContext2D | null | undefined;

function measureWith(font: string): (text: string) => number {
  context ??= document.createElement('canvas').getContext('2d');
  if (context) context.font = font;
  return (text) => context?.measureText(text).width ?? 0;
}

/** The widths of characters and words, which come again and again; asking the canvas is what takes time. */
const knownWidths = new Map<string, number>();

function partWidth(font: string, part: string, measure: (text: string) => number): number {
  const key = `${font}|${part}`;
  const width = knownWidths.get(key) ?? measure(part);
  if (knownWidths.size >= CACHE_SIZE) knownWidths.clear();
  knownWidths.set(key, width);
  return width;
}

/** The lines of a text, no more than `limit`. A word that is wider than a line is broken where it must be. */
function layOut(text: string, widthOf: (part: string) => number, maxWidth: number, limit: number): string[] {
  const lines: string[] = [];
  let line = '';
  let width = 0;
  const endLine = () => {
    lines.push(line.trimEnd());
    line = '';
    width = 0;
  };
  const add = (part: string) => {
    if (line && width + widthOf(part.trimEnd()) > maxWidth) endLine();
    const added = line ? part : part.trimStart();
    line += added;
    width += widthOf(added);
  };
  for (const paragraph of text.split('\n')) {
    for (const [part] of paragraph.matchAll(wholeParts)) {
      if (widthOf(part.trimEnd()) <= maxWidth) add(part);
      else splitGraphemes(part).forEach(add);
      if (lines.length >= limit) return lines;
    }
    endLine();
  }
  return lines;
}

/** The longest start of a line that fits together with the ellipsis. */
function cutLine(line: string, ellipsis: string, fits: (line: string) => boolean): string {
  const graphemes = splitGraphemes(line);
  let best = ellipsis;
  for (let low = 0, high = graphemes.length; low <= high;) {
    const middle = Math.floor((low + high) / 2);
    const candidate = graphemes.slice(0, middle).join('').trimEnd() + ellipsis;
    if (fits(candidate)) {
      best = candidate;
      low = middle + 1;
    } else high = middle - 1;
  }
  return best;
}

/** Cuts a text to as many lines as there is room for, measured in the font (a CSS shorthand) that will draw it. */
export function clampTextToLines(
  text: string,
  font: string,
  maxWidth: number,
  maxLines: number,
  { whiteSpace = 'normal', ellipsis = '…' }: ClampOptions = {},
): ClampedText {
  const trimmed = text.trim();
  if (!trimmed) return { text: '', lineCount: 0, wasClamped: false };
  if (maxWidth <= 0 || maxLines < 1) return { text: trimmed, lineCount: 1, wasClamped: false };

  const key = [font, maxWidth, maxLines, whiteSpace, ellipsis, trimmed].join('|');
  const known = clamped.get(key);
  if (known) return known;

  const measure = measureWith(font);
  const fits = (line: string) => measure(line) <= maxWidth;
  const plain = whiteSpace === 'normal' ? trimmed.replace(/\s+/g, ' ') : trimmed;
  const lines = layOut(plain, (part) => partWidth(font, part, measure), maxWidth, maxLines + 1);
  const wasClamped = lines.length > maxLines;
  const shown = lines.slice(0, maxLines);
  if (wasClamped) shown.push(cutLine(shown.pop() ?? '', ellipsis, fits));
  const result = { text: shown.join('\n'), lineCount: shown.length, wasClamped };

  // A reply that streams in leaves an entry for each of its states: the oldest make room.
  const oldest = clamped.size >= CACHE_SIZE ? clamped.keys().next().value : undefined;
  if (oldest !== undefined) clamped.delete(oldest);
  clamped.set(key, result);
  return result;
}
