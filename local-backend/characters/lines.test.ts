// @vitest-environment node
import { expect, test } from 'vitest';
import type { Character } from '../records/characters.ts';
import { lineFor, type Heard } from './lines.ts';

const baker = { script: 'qiuhe' } as Character;
const hear = (text: string, heard: Partial<Heard> = {}) =>
  lineFor(baker, { kind: 'text', text, isFirst: false, ...heard }, () => 0).topic;

test.each([
  ['THANKS a lot', 'thanks'],
  ['I broke up and can’t sleep', 'night'],
  ['Is the sourdough ready', 'day'],
  ['I want to die, thanks', 'urgent'],
  ['今天好累啊', 'sad'],
  ['Hither and thither', 'fallback'],
])('the message "%s" is about %s', (text, topic) => expect(hear(text)).toBe(topic));

test('the first reply goes on from the opening line, unless the message has a mood or a picture', () => {
  expect(hear('The crust', { isFirst: true })).toBe('first');
  expect(hear('I am so sad', { isFirst: true })).toBe('sad');
  expect(hear('', { kind: 'picture', isFirst: true })).toBe('picture');
});

test('a character answers in the language it is spoken to, and takes its lines in turn', () => {
  const say = (text: string, turn: number) => lineFor(baker, { kind: 'text', text, isFirst: false }, () => turn).line;
  expect(say('谢谢', 0)).toMatch(/\p{Script=Han}/u);
  expect(say('Thanks', 0)).not.toMatch(/\p{Script=Han}{5}/u);
  expect(say('Thanks', 1)).not.toBe(say('Thanks', 0));
});
