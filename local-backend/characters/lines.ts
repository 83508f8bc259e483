import type { Character } from '../records/characters.ts';
import { context, say, within, type Language, type Text } from '../server/context.ts';
import { plainScript } from './plainScript.ts';
import { demoCharacters, scriptOf, type DemoCharacter } from './scripts.ts';

export interface Heard {
  kind: 'text' | 'picture' | 'sticker' | 'voice';
  text: string;
  /** It is the first thing said after the character's opening line. */
  isFirst: boolean;
}

type Script = Pick<DemoCharacter, 'words' | 'lines'>;

/** The language to answer in: that of the words heard, or the reader's own when they have none. */
function languageHeard(text: string): Language {
  if (/\p{Script=Han}/u.test(text)) return 'zh';
  return /[a-z]/i.test(text) ? 'en' : context().language;
}

/** Chinese words and signs count anywhere, English ones only whole. */
function mentions(text: string, words: Readonly<Record<Language, readonly string[]>>): boolean {
  const heard = text.toLowerCase().replaceAll('’', "'");
  return (
    words.zh.some((word) => heard.includes(word)) ||
    words.en.some((word) => new RegExp(`(?<![a-z])${word}(?![a-z])`).test(heard))
  );
}

/** What a message is about. */
function topicOf(script: Script, { kind, text, isFirst }: Heard): string {
  const { urgent, patterns } = demoCharacters;
  if (mentions(text, urgent.words)) return 'urgent';
  if (kind !== 'text') return kind;
  const topics = Object.keys(patterns);
  const found = topics.find(
    (topic) =>
      mentions(text, patterns[topic] ?? { zh: [], en: [] }) || (topic === 'day' && mentions(text, script.words)),
  );
  const isWeighty = found !== undefined && topics.indexOf(found) < topics.indexOf('happy');
  return isFirst && !isWeighty ? 'first' : (found ?? 'fallback');
}

/** A character's answer. `turnOf` tells how often it has spoken on a topic, so that no line comes twice in a row. */
export function lineFor(
  character: Character,
  heard: Heard,
  turnOf: (topic: string) => number,
): { topic: string; line: string } {
  const script: Script = scriptOf(character.script) ?? plainScript;
  const topic = topicOf(script, heard);
  const lines: readonly Text[] =
    topic === 'urgent' ? demoCharacters.urgent.lines : (script.lines[topic] ?? script.lines['fallback'] ?? []);
  const line = lines[turnOf(topic) % lines.length] ?? '';
  return { topic, line: within({ ...context(), language: languageHeard(heard.text) }, () => say(line)) };
}
