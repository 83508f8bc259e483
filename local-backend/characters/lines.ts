import type { Language, Text } from '../server/context.ts';
import { demoCharacters, type DemoCharacter } from '../demo/data.ts';

export type HeardKind = 'text' | 'picture' | 'sticker' | 'voice';

const hasChinese = (text: string): boolean => /\p{Script=Han}/u.test(text);

/** The language to answer in: that of the words heard, or the reader's own when they have none. */
export const languageHeard = (text: string, otherwise: Language): Language => {
  if (hasChinese(text)) return 'zh';
  return /[a-z]/i.test(text) ? 'en' : otherwise;
};

/** Chinese words and signs count anywhere, English ones only whole. */
function mentions(text: string, words: Readonly<Record<Language, readonly string[]>>): boolean {
  const heard = text.toLowerCase().replaceAll('’', "'");
  return (
    words.zh.some((word) => heard.includes(word)) ||
    words.en.some((word) => new RegExp(`(?<![a-z])${word}(?![a-z])`).test(heard))
  );
}

interface Heard {
  kind: HeardKind;
  text: string;
  /** It is the first thing said after the character's opening line. */
  isFirst: boolean;
}

/** Which of its lines a character answers with. */
export function chooseLines(
  script: DemoCharacter,
  { kind, text, isFirst }: Heard,
): { kind: string; lines: readonly Text[] } {
  const { urgent, patterns } = demoCharacters;
  if (mentions(text, urgent.words)) return { kind: 'urgent', lines: urgent.lines };
  const names = Object.keys(patterns);
  const found = kind === 'text' ? names.find((name) => fits(name)) : kind;
  const weighsLess = !found || names.indexOf(found) >= names.indexOf('happy');
  const chosen = isFirst && weighsLess && kind === 'text' ? 'first' : (found ?? 'fallback');
  return { kind: chosen, lines: script.lines[chosen] ?? script.lines['fallback'] ?? [] };

  function fits(name: string): boolean {
    const words = patterns[name];
    return (words !== undefined && mentions(text, words)) || (name === 'day' && mentions(text, script.words));
  }
}
