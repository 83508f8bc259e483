import { characters, isInService, type Character } from '../records/characters.ts';
import { activeMembers, conversations, type Conversation } from '../records/conversations.ts';
import { jobQueue } from '../records/jobs.ts';
import { messages, type Message } from '../records/messages.ts';
import { say } from '../server/context.ts';
import { lineFor, type Heard } from './lines.ts';
import { speakAloud } from './speak.ts';
import { specialReplies } from './specials.ts';
import { write } from './write.ts';

const replies = jobQueue('replies');

const heardKinds: Readonly<Record<string, Heard['kind']>> = { image: 'picture', sticker: 'sticker', voice: 'voice' };

/** What a character says to a message, from its own lines. */
function answerTo({ id }: Conversation, character: Character, message: Message): string {
  const { turns = {} } = conversations.need(id);
  const kind = heardKinds[message.contentType] ?? 'text';
  const firstOfUser = messages.of(id).find(({ sender }) => sender.kind === 'user');
  const heard = { kind, text: kind === 'text' ? say(message.content) : '', isFirst: firstOfUser?.id === message.id };
  const keyOf = (topic: string) => `${character.id} ${topic}`;
  const { topic, line } = lineFor(character, heard, (each) => turns[keyOf(each)] ?? 0);
  conversations.patch(id, { turns: { ...turns, [keyOf(topic)]: (turns[keyOf(topic)] ?? 0) + 1 } });
  return line;
}

/** In a group those who are named answer, else one or two by turns. */
function speakers(conversation: Conversation, message: Message): Character[] {
  const members = activeMembers(conversation).flatMap(({ kind, id }) =>
    kind === 'agent' ? (characters.get(id) ?? []) : [],
  );
  if (conversation.type === 'private') return members;
  const present = members.filter(isInService);
  const named = present.filter(({ name }) => say(message.content).includes(say(name)));
  if (named.length) return named.slice(0, 2);
  const count = 1 + (message.seq % 2);
  return present
    .slice(message.seq % present.length)
    .concat(present)
    .slice(0, Math.min(count, present.length));
}

/** The characters of a conversation answer a message in their own time, one reply after the other. */
export function answer(conversation: Conversation, message: Message): void {
  replies.add(async () => {
    const special = specialReplies
      .filter(({ isPersonal }) => !isPersonal || conversation.type === 'private')
      .find(({ word }) => word === say(message.content).trim().toLowerCase());
    for (const character of speakers(conversations.need(conversation.id), message)) {
      if (conversations.need(conversation.id).aiPaused) return;
      if (special) {
        await special.run(conversation, character);
        return;
      }
      const written = await write(conversation, character, answerTo(conversation, character, message));
      if (written && conversations.need(conversation.id).replyOutputMode === 'voice')
        await speakAloud(conversation, character, written);
    }
  }, conversation.id);
}

/** A character says something of its own, after what is being said already. */
export function sayNext(conversation: Conversation, character: Character, text: string): void {
  replies.add(() => write(conversations.need(conversation.id), character, text), conversation.id);
}
