/*
 * Builds the messenger's whole demo state: pictures, users, characters, templates, conversations,
 * news and a friend request. The scripted samples are turned into new messages by toMessage, long
 * histories are generated by smallTalk, and both go through addMessages, which sets how far the
 * members have read. loadMessenger runs the parts in order, since later ones use ids and records
 * of earlier ones.
 */
import { randomUUID } from 'node:crypto';
import { copyFileSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { demoCharacters, scriptOf, type DemoCharacter } from '../../characters/scripts.ts';
import { playNotes } from '../../characters/tone.ts';
import { announcements } from '../../records/announcements.ts';
import { characters, type Character } from '../../records/characters.ts';
import {
  agentMember,
  conversations,
  createConversation,
  userMember,
  type Conversation,
  type Member,
} from '../../records/conversations.ts';
import { files, filesFolder, storeFile } from '../../records/files.ts';
import { befriend, friendships } from '../../records/friendships.ts';
import { addMessage, type NewMessage } from '../../records/messages.ts';
import { notify } from '../../records/notifications.ts';
import { templates } from '../../records/templates.ts';
import { now, timeText } from '../../server/context.ts';
import { refuse } from '../../server/refusal.ts';
import { avatarOf, users } from '../../server/users.ts';
import { demoPrincipal, demoWorld, isDemoUser, type DemoMessage } from '../data.ts';
import { timeOf } from '../read.ts';

/**
 * Both are in milliseconds, to be taken from what now() returns.
 */
const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

/** Pictures and stickers become stored files, named like their files here. */
function loadPictures(folder: string, prefix = ''): void {
  const place = join(import.meta.dirname, '..', folder);
  for (const file of readdirSync(place).filter((name) => name.endsWith('.svg'))) {
    // The prefix keeps the two folders apart in the one files folder. With `sticker-`, `cat.svg`
    // is stored as `sticker-cat.svg` under the id `sticker-cat`, which is the form that sticker
    // addresses are built in.
    const name = prefix + file;
    copyFileSync(join(place, file), join(filesFolder, name));
    files.put({
      id: name.slice(0, -'.svg'.length),
      ownerId: 'house',
      name,
      mimeType: 'image/svg+xml',
      originalName: file,
      size: statSync(join(place, file)).size,
      isPrivate: false,
      createdAt: timeText(),
    });
  }
}

/**
 * Turns a scripted message into one that addMessage takes. A message without text has empty
 * content, and a type not handled below leaves just the plain text message.
 */
function toMessage({ from, at, type, text, file, sticker }: DemoMessage): NewMessage {
  const message = { sender: demoPrincipal(from), content: text ?? '', createdAt: timeOf(at) };
  if (type === 'picture') {
    // The id is the file's name without its ending, as loadPictures stores it: `tea.svg` has the
    // id `tea` and the address `/files/tea.svg`.
    const part = { type: 'image' as const, fileId: file?.replace('.svg', ''), url: `/files/${file}` };
    return { ...message, contentType: 'image', fileId: part.fileId, parts: [part] };
  }
  if (type === 'sticker') return { ...message, content: `/files/sticker-${sticker}.svg`, contentType: 'sticker' };
  // No fileId is set here, because the sound is stored at run time; loadConversations adds it.
  if (type === 'voice') return { ...message, contentType: 'voice', transcriptStatus: 'done' };
  return message;
}

/** Adds the messages; the last `unread` of them stay unread. */
function addMessages(conversation: Conversation, messages: readonly NewMessage[], unread: number): void {
  for (const message of messages) addMessage(conversation.id, message);
  // This counts on a new conversation, whose messages are numbered from 1. With 10 messages and 3
  // unread, everyone has read up to 7. All members get the same mark, whoever wrote the messages.
  const readSeq = messages.length - unread;
  conversations.patch(conversation.id, {
    createdAt: messages[0]?.createdAt ?? conversation.createdAt,
    members: conversation.members.map((member) => ({ ...member, readSeq })),
  });
}

/** Twenty-one seconds of a children's song, with a wait before the seventh note. */
const piano = (): Buffer<ArrayBuffer> => {
  const [c, g, a, rest] = [262, 392, 440, 0];
  // A pitch of 0 is a pause. Seven notes of 0.8 seconds and two pauses of 0.7 make 7 seconds, and
  // the three verses below make 21.
  const verse = [c, c, g, g, a, a, rest, g, rest].map((pitch) => ({ pitch, seconds: pitch ? 0.8 : 0.7 }));
  return playNotes([...verse, ...verse, ...verse]);
};

/** A long history: small talk word by word, and what the character has to say to it. */
export function smallTalk(userId: string, character: DemoCharacter, count: number): NewMessage[] {
  // Topics that the character has no lines for are left out, so that a question doesn't go without
  // an answer.
  const topics = Object.entries(demoCharacters.patterns).filter(([topic]) => character.lines[topic]);
  // Messages are an hour apart, starting `count` hours ago, so the last one is an hour old.
  const start = now() - count * HOUR;
  return Array.from({ length: count }, (_, i) => {
    // Two messages make a turn: the user asks at even places and the character answers at odd
    // ones. Each turn takes the next topic, and `round` moves on to other words once all topics
    // have had their turn. With 3 topics, message 8 is in turn 4, which gives the second topic in
    // round 1, so its second wording.
    const turn = i >> 1;
    const [topic = '', { zh, en } = { zh: [], en: [] }] = topics[turn % topics.length] ?? [];
    const round = Math.floor(turn / topics.length);
    const lines = character.lines[topic] ?? [];
    // Each language cycles through its own list, so the two may differ in length. Without any
    // topic the lists are empty and the text becomes an empty string.
    const asked = { zh: zh[round % zh.length] ?? '', en: en[round % en.length] ?? '' };
    return {
      sender: i % 2 ? { kind: 'agent', id: character.id } : { kind: 'user', id: userId },
      content: i % 2 ? (lines[round % lines.length] ?? '') : asked,
      createdAt: timeText(start + i * HOUR),
    };
  });
}

function loadCharacter(demo: DemoCharacter, createdAt: string): Character {
  // The owner is the first demo user who lists this character as created; with none, the record
  // has no ownerId.
  const owner = demoWorld.users.find(({ created }) => created?.includes(demo.id));
  return characters.put({
    ...avatarOf(`/files/${demo.avatar}`),
    ...(owner && { ownerId: owner.id }),
    id: demo.id,
    name: demo.name,
    gender: demo.gender,
    coverUrl: `/files/${demo.cover}`,
    tagline: demo.tagline,
    publicIntro: demo.intro,
    tags: demo.tags.zh.map((zh, i) => ({ zh, en: demo.tags.en[i] ?? zh })),
    statusText: demo.status,
    settingPrompt: demo.setting,
    relationshipPrompt: demo.relationship,
    speechStyleGuide: demo.speech,
    appearanceDescription: demo.appearance,
    firstMessageContent: demo.opening,
    voiceId: `voice-${demo.gender}`,
    isPublic: true,
    presence: demo.presence,
    script: demo.id,
    createdAt,
  });
}

/** The guide helps newcomers to their first characters. */
const loadGuide = (createdAt: string): Character =>
  characters.put({
    ...avatarOf('/brand/vesk-logo-color.svg'),
    id: 'guide',
    name: '小栗',
    gender: 'female',
    coverUrl: null,
    tagline: { zh: '带你认识这里的人', en: 'Shows you around' },
    publicIntro: { zh: '新来的人先遇到她。', en: 'The first one whom newcomers meet.' },
    tags: [],
    settingPrompt: '',
    relationshipPrompt: '',
    speechStyleGuide: '',
    appearanceDescription: '',
    firstMessageContent: {
      zh: '你好，我是小栗。我先不问你是谁，我问你：今天想跟什么样的人聊天？\n\n下面几位都在，喜欢谁就点谁，可以多点几位。',
      en: 'Hello, I’m Xiaoli. I won’t ask who you are. I’ll ask who you’d like to talk with today.\n\nThese people are in. Pick whoever you like, more than one if you want.',
    },
    voiceId: 'voice-female',
    isPublic: true,
    presence: 'online',
    createdAt,
  });

function loadUsers(createdAt: string): void {
  for (const { id, role, nickname, handle, gender, bio, avatar, friends } of demoWorld.users) {
    users.put({
      ...(avatar && avatarOf(`/files/${avatar}`)),
      id,
      role: role === 'admin' ? 'ADMIN' : 'USER',
      nickname,
      userHandle: handle,
      email: `${id}@vesk.test`,
      ...(gender && { gender }),
      ...(bio && { profilePersona: bio }),
      gate: { action: 'allow_pass', stage: 'completed' },
      demo: true,
      createdAt,
    });
    // Of two users who are friends the first one listed has asked.
    const later = friends?.filter((friend) => !users.get(friend)) ?? [];
    // A friend counts as later when no user is stored under that id yet. When the friend's own
    // turn comes, this user is found and the pair isn't made twice. So a friendship has to be
    // listed with the earlier of the two users.
    for (const friend of later) befriend({ kind: 'user', id }, demoPrincipal(friend), 'chat');
  }
}

function loadConversations(pianoFile: string): void {
  for (const { id, name, intro, number, listed, owner, members, unread, messages } of demoWorld.groups) {
    const group = createConversation(
      members.map((member): Member =>
        isDemoUser(member) ? userMember(member, member === owner ? 'owner' : 'member') : agentMember(member),
      ),
      {
        id,
        type: 'group',
        name,
        intro,
        publicNumericId: number,
        isSearchable: listed,
        visibility: listed ? 'public' : 'private',
        showInExplore: listed,
      },
    );
    addMessages(group, messages.map(toMessage), unread);
  }
  for (const { user, with: other, unread, messages } of demoWorld.conversations) {
    const partner = isDemoUser(other) ? userMember(other) : agentMember(other);
    const conversation = createConversation([userMember(user), partner], { id: `${user}-${other}`, type: 'private' });
    // All voice messages share the one piano recording.
    const voiced = messages
      .map(toMessage)
      .map((message) => (message.contentType === 'voice' ? { ...message, fileId: pianoFile } : message));
    addMessages(conversation, voiced, unread);
  }
  createLongConversation('ning', 'kojo', 5000, 0);
  // This stores 301 messages: the opening, 172 of small talk and 128 unread ones from the
  // character. The members have read up to 173.
  createLongConversation('ning', 'pangle', 300, 128);
  for (const friend of ['lidong', 'hongxia', 'pangle']) createLongConversation('pei', friend, 40, 1);
}

/** A conversation with a character that has gone on for so many messages; the unread ones are all the character's. */
export function createLongConversation(
  userId: string,
  characterId: string,
  count: number,
  unread: number,
): Conversation {
  // A character without a script is refused before anything is stored.
  const script = scriptOf(characterId) ?? refuse(404, 'NOT_FOUND');
  const members = [userMember(userId), agentMember(characterId)];
  const conversation = createConversation(members, { id: `${userId}-${characterId}`, type: 'private' });
  const sender = { kind: 'agent' as const, id: characterId };
  // At least `unread` messages are needed, or the slices below would get a negative index and
  // count from the end. A count of 10 with 20 unread gives 20 messages, all of them the
  // character's.
  const talk = smallTalk(userId, script, Math.max(count, unread));
  // The lines for these four keys are kept out of the monologue; the rest are joined into one list
  // that repeats when it runs out.
  const { first, picture, sticker, voice, ...asides } = script.lines;
  const unasked = Object.values(asides).flat();
  // The last messages keep their times but get the character as sender and one of its lines as
  // content.
  const monologue = talk
    .slice(talk.length - unread)
    .map((message, i) => ({ ...message, sender, content: unasked[i % unasked.length] ?? '' }));
  // The opening comes on top of the count and shares its time with the first message of the talk;
  // if there is no talk, it gets the present time.
  const opening = { sender, content: script.opening, createdAt: talk[0]?.createdAt ?? timeText() };
  addMessages(conversation, [opening, ...talk.slice(0, talk.length - unread), ...monologue], unread);
  return conversation;
}

function loadNews(): void {
  for (const [i, { title, summary, highlights }] of demoWorld.news.entries()) {
    // The list runs from newest to oldest: the first item is one day old, the second two.
    const createdAt = timeText(now() - (i + 1) * DAY);
    // Only the newest greets whoever signs in.
    announcements.put({
      id: randomUUID(),
      title,
      summary,
      highlights,
      isActive: i === 0,
      forceShowOnce: true,
      createdAt,
    });
  }
  // Somebody whom Ning doesn't know yet has read about her bread.
  const request = { requester: demoPrincipal('hongxia'), target: demoPrincipal('ning'), status: 'pending' as const };
  // The notice below quotes this text in both languages, so they have to change together.
  const message = '听说你烤了一个能顶门的面包！';
  friendships.put({ ...request, message, id: randomUUID(), createdAt: timeText(now() - DAY) });
  notify('ning', {
    category: 'friend_request',
    title: { zh: '新的好友请求', en: 'New friend request' },
    body: {
      zh: '丁红霞想加你为好友：“听说你烤了一个能顶门的面包！”',
      en: 'Ding Hongxia would like to be your friend: “I hear you baked a loaf that holds doors!”',
    },
    target: { kind: 'friends' },
  });
}

/** People, characters and their conversations. */
export async function loadMessenger(): Promise<void> {
  // The recording is stored first because the voice messages need its id, which is known only
  // after the wait.
  const sound = await storeFile('ning', new File([piano()], 'piano.wav', { type: 'audio/wav' }), { isPrivate: true });
  // The accounts have to be older than their talk: the longest history goes back 5000 hours, about
  // 208 days.
  const longAgo = timeText(now() - 400 * DAY);
  loadPictures('pictures');
  loadPictures('stickers', 'sticker-');
  loadUsers(longAgo);
  for (const demo of demoCharacters.characters) loadCharacter(demo, longAgo);
  loadGuide(longAgo);
  for (const { id, character, official, visibility, claims, category } of demoWorld.templates) {
    // Visibility is a list in one string: an official template with `public` becomes
    // `public,onboarding`.
    const forNewcomers = official ? `${visibility},onboarding` : visibility;
    templates.put({
      id,
      characterId: character,
      isOfficial: official,
      visibility: forNewcomers,
      category,
      claimCount: claims,
    });
  }
  loadConversations(sound.id);
  loadNews();
}
