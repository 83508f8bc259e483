import { randomUUID } from 'node:crypto';
import { context, pause, say, within } from '../server/context.ts';
import { settings } from '../server/settings.ts';
import { scriptOf } from '../demo/data.ts';
import { characters, type Character } from '../records/characters.ts';
import { activeMembers, announce, conversations, tellMembers, type Conversation } from '../records/conversations.ts';
import { addMessage, messages, messageView, senderName, type Message } from '../records/messages.ts';
import { chooseLines, languageHeard, type HeardKind } from './lines.ts';

/** The reply that is being written in a conversation; `stop` ends it with what has been said so far. */
const writing = new Map<string, { streamId: string; stop: boolean }>();
/** Replies of one conversation come one after the other. */
const queues = new Map<string, Promise<void>>();

const heardKinds: Readonly<Record<string, HeardKind>> = { image: 'picture', sticker: 'sticker', voice: 'voice' };

/** What a character says to a message, from its own lines. */
function answerTo(conversation: Conversation, character: Character, message: Message): string {
  const text = say(message.content);
  const kind = heardKinds[message.contentType] ?? 'text';
  const own = messages.of(conversation.id).filter(({ sender }) => sender.kind === 'user');
  const script = scriptOf(character.script) ?? scriptOf('guifen');
  if (!script) return '……';
  const chosen = chooseLines(script, { kind, text: kind === 'text' ? text : '', isFirst: own[0]?.id === message.id });
  const key = `${character.id} ${chosen.kind}`;
  const turn = conversations.need(conversation.id).turns?.[key] ?? 0;
  conversations.patch(conversation.id, { turns: { ...conversations.need(conversation.id).turns, [key]: turn + 1 } });
  const language = languageHeard(kind === 'text' ? text : '', context().language);
  return within({ ...context(), language }, () => say(chosen.lines[turn % chosen.lines.length] ?? ''));
}

/** Words, or two or three Chinese characters: what appears at a time. */
const pieces = (text: string): string[] => text.match(/[\p{Script=Han}\p{P}]{1,3}|[^\s\p{Script=Han}]+\s*|\s+/gu) ?? [];

/** A character writes a text: thinking, piece by piece, done. */
export async function write(conversation: Conversation, character: Character, text: string): Promise<Message> {
  const { id: conversationId } = conversation;
  const stream = { streamId: randomUUID(), stop: false };
  const payload = { conversationId, messageId: stream.streamId, senderId: character.id };
  writing.set(conversationId, stream);
  tellMembers(conversation, { type: 'chat_thinking', payload });
  await pause(700 * settings.pace);

  const asList = context().faults?.replyAsList;
  const whole = asList ? JSON.stringify(text.split('\n\n').map((part) => ({ type: 'text', text: part }))) : text;
  let said = '';
  for (const chunk of pieces(whole)) {
    if (stream.stop) break;
    said += chunk;
    tellMembers(conversation, { type: 'MESSAGE_CHUNK', payload: { ...payload, chunk } });
    await pause(55 * settings.pace);
  }
  writing.delete(conversationId);

  const message = addMessage(conversationId, { sender: { kind: 'agent', id: character.id }, content: said });
  tellMembers(conversation, () => ({
    type: 'MESSAGE_DONE',
    payload: {
      ...payload,
      persistedMessageId: message.id,
      seq: message.seq,
      fullContent: said,
      contentType: message.contentType,
      senderName: senderName(message.sender),
    },
  }));
  announce(conversation);
  return message;
}

/** Ends the reply that is being written, if it is this one. */
export function interrupt(conversationId: string, streamId: string): void {
  const stream = writing.get(conversationId);
  if (stream?.streamId === streamId) stream.stop = true;
}

/** A finished message of whatever kind reaches everybody in the conversation. */
export function deliver(conversation: Conversation, message: Message): void {
  tellMembers(conversation, () => ({
    type: 'MESSAGE',
    payload: { conversationId: conversation.id, message: messageView(message) },
  }));
  announce(conversation);
}

/** In a group one or two members take it up, by turns. */
function speakers(conversation: Conversation, message: Message): Character[] {
  const present = activeMembers(conversation).flatMap(({ kind, id }) =>
    kind === 'agent' ? (characters.get(id) ?? []) : [],
  );
  if (conversation.type === 'private') return present;
  const named = present.filter(({ name }) => say(message.content).includes(say(name)));
  if (named.length) return named.slice(0, 2);
  return [0, 1].slice(0, 1 + (message.seq % 2)).flatMap((i) => present[(message.seq + i) % present.length] ?? []);
}

/** The characters of a conversation answer a message in their own time. */
export function answer(conversation: Conversation, message: Message): void {
  const before = queues.get(conversation.id) ?? Promise.resolve();
  const run = before.then(async () => {
    for (const character of speakers(conversation, message)) {
      await write(conversation, character, answerTo(conversation, character, message));
    }
  });
  queues.set(
    conversation.id,
    run.catch((error: unknown) => console.error('A reply failed:', error)),
  );
}
