import { randomUUID } from 'node:crypto';
import type {
  BackgroundSettings,
  ConversationSession,
  ConversationSettings,
  ReplyOutputMode,
} from '#core/api/conversations.ts';
import { characters } from '../../records/characters.ts';
import {
  agentIdOf,
  changeMember,
  characterChatFor,
  conversationFor,
  conversations,
  createConversation,
  listedMode,
  visibleMessages,
  writableConversationFor,
  type Conversation,
} from '../../records/conversations.ts';
import { pictureUrl } from '../../records/files.ts';
import { addMessage, eraseMessages, isVisibleTo, messages, previewOf, senderName } from '../../records/messages.ts';
import type { User } from '../../records/users.ts';
import { say, timeText } from '../../server/context.ts';
import { tell } from '../../server/hub.ts';
import { isRecord, text, type Loose } from '../../server/read.ts';
import { userRoutes } from '../../server/router.ts';
import { collection } from '../../server/store.ts';

const reports = collection<{
  id: string;
  userId: string;
  conversationId: string;
  category: string;
  description: string;
}>('reports');

/** The chat background that a form sets: pictures come as file ids, and null takes one away. */
const backgroundIn = (user: User, body: Loose): BackgroundSettings => ({
  ...('backgroundFileIdMobile' in body && { backgroundUrlMobile: pictureUrl(user, body['backgroundFileIdMobile']) }),
  ...('backgroundFileIdDesktop' in body && { backgroundUrlDesktop: pictureUrl(user, body['backgroundFileIdDesktop']) }),
  ...('backgroundBlurMobile' in body && { backgroundBlurMobile: body['backgroundBlurMobile'] === true }),
  ...('backgroundBlurDesktop' in body && { backgroundBlurDesktop: body['backgroundBlurDesktop'] === true }),
});

const settingsView = (conversation: Conversation): ConversationSettings => ({
  settings: {
    ...conversation.background,
    replyOutputMode: conversation.replyOutputMode ?? 'auto',
    replyVoiceAvailable: Boolean(characters.get(agentIdOf(conversation))?.voiceId),
    interactionMode: conversation.sessionMode,
    sessionMode: listedMode(conversation),
  },
});

/** The character begins anew with its opening line. */
function open(conversation: Conversation): void {
  const character = characters.get(agentIdOf(conversation));
  if (!character) return;
  const sender = { kind: 'agent' as const, id: character.id };
  addMessage(conversation.id, { sender, content: character.firstMessageContent });
}

function sessionView(user: User, conversation: Conversation): ConversationSession {
  const { id, sessionKind, sessionMode, title = '', sceneConfig, archivedAt, createdAt } = conversation;
  const said = messages.of(id).filter((message) => isVisibleTo(message, user.id));
  const scene = isRecord(sceneConfig) ? sceneConfig : {};
  return {
    id,
    sessionKind,
    mode: sessionMode,
    title,
    status: archivedAt ? 'archived' : 'active',
    description: text(scene['description']),
    createdAt,
    // Stories rest from their last word on.
    ...(said.length > 0 && { endedAt: said.at(-1)?.createdAt }),
    ...(archivedAt && { archivedAt }),
    messageCount: said.length,
  };
}

/** A session with the same character beside this one, with a history of its own. */
const startSession = (conversation: Conversation, fields: Partial<Conversation>): Conversation =>
  createConversation(
    conversation.members.map((member) => ({ ...member, readSeq: 0 })),
    { type: 'private', sessionKind: 'session', mainId: conversation.mainId ?? conversation.id, ...fields },
  );

export const sessionRoutes = userRoutes({
  'GET /conversations/:id/settings': ({ user, params }) => settingsView(conversationFor(user, params.id).conversation),
  'PATCH /conversations/:id/settings': ({ user, params, body }) => {
    const { conversation } = writableConversationFor(user, params.id);
    const changes = {
      background: { ...conversation.background, ...backgroundIn(user, body) },
      ...('replyOutputMode' in body && { replyOutputMode: body['replyOutputMode'] as ReplyOutputMode }),
    };
    return settingsView(conversations.patch(conversation.id, changes));
  },

  'GET /conversations/:id/member-settings': ({ user, params }) => ({
    settings: conversationFor(user, params.id).member.background ?? {},
  }),
  'PATCH /conversations/:id/member-settings': ({ user, params, body }) => {
    const { conversation, member } = conversationFor(user, params.id);
    const background = { ...member.background, ...backgroundIn(user, body) };
    changeMember(conversation, user.id, { background });
    return { settings: background };
  },

  'PATCH /conversations/:id/mute': ({ user, params, body }) => {
    changeMember(conversationFor(user, params.id).conversation, user.id, { muted: body['muted'] === true });
    return tell(user.id, { type: 'badge.updated' });
  },

  'POST /conversations/:id/report': ({ user, params, body }) => {
    const { id: conversationId } = conversationFor(user, params.id).conversation;
    const said = { category: text(body['category']), description: text(body['description']).slice(0, 2000) };
    reports.put({ id: randomUUID(), userId: user.id, conversationId, ...said });
  },

  'GET /conversations/:id/sessions': ({ user, params, query }) => {
    const { conversation } = characterChatFor(user, params.id);
    const mainId = conversation.mainId ?? conversation.id;
    const family = conversations
      .all()
      .filter((each) => each.id === mainId || (each.mainId === mainId && each.sessionKind === 'session'))
      .toSorted((a, b) => Number(b.id === mainId) - Number(a.id === mainId) || b.createdAt.localeCompare(a.createdAt));
    const wanted = text(query['status'], 'active').split(',');
    return { sessions: family.map((each) => sessionView(user, each)).filter(({ status }) => wanted.includes(status)) };
  },

  'POST /conversations/:id/sessions': ({ user, params, body }) => {
    const session = startSession(characterChatFor(user, params.id).conversation, {
      sessionMode: text(body['mode'], 'text_chat'),
      title: text(body['title']),
      memoryIsolation: text(body['memoryIsolation'], 'shared'),
      sceneConfig: body['sceneConfig'],
    });
    open(session);
    return sessionView(user, session);
  },

  'PATCH /sessions/:id': ({ user, params, body }) => {
    const { conversation } = characterChatFor(user, params.id);
    const { archivedAt, ...session } = conversation;
    const changed = { ...session, ...(body['status'] === 'archived' && { archivedAt: timeText() }) };
    return sessionView(user, conversations.put(changed));
  },

  'GET /sessions/:id/export': ({ user, params }) => {
    const { conversation, member } = characterChatFor(user, params.id);
    const lines = visibleMessages(conversation, member).map(
      (message) => `[${message.createdAt}] ${senderName(message.sender)}: ${previewOf(message)}`,
    );
    const name = say(characters.get(agentIdOf(conversation))?.name ?? '');
    return { content: lines.join('\n'), filename: `${[name, conversation.title].filter(Boolean).join('-')}.txt` };
  },

  'POST /sessions/:id/resume': ({ user, params }) => ({
    session: sessionView(user, characterChatFor(user, params.id).conversation),
  }),

  /** The copy goes on from where the session stopped. */
  'POST /sessions/:id/fork': ({ user, params }) => {
    const { conversation, member } = characterChatFor(user, params.id);
    const { sessionMode, title, memoryIsolation, sceneConfig, turns } = conversation;
    const copy = startSession(conversation, { sessionMode, title, memoryIsolation, sceneConfig, turns });
    for (const { id, clientMsgId, hiddenFor, ...message } of visibleMessages(conversation, member)) {
      addMessage(copy.id, message);
    }
    return { session: sessionView(user, copy) };
  },

  /** The session becomes the one that is listed, and the other way round. */
  'POST /sessions/:id/promote': ({ user, params }) => {
    const { conversation } = characterChatFor(user, params.id);
    const previous = conversations.get(conversation.mainId);
    if (previous) {
      for (const each of conversations.all()) {
        if (each.mainId === previous.id) conversations.patch(each.id, { mainId: conversation.id });
      }
      conversations.patch(previous.id, { sessionKind: 'session', mainId: conversation.id });
      const { mainId, archivedAt, ...main } = conversations.need(conversation.id);
      conversations.put({ ...main, sessionKind: 'main' });
    }
    return { conversationId: conversation.id, previousMainConversationId: previous?.id ?? null };
  },

  'POST /sessions/:id/reset-session': ({ user, params }) => {
    const { conversation } = characterChatFor(user, params.id);
    const messageIds = messages.of(conversation.id).map(({ id }) => id);
    eraseMessages(messageIds);
    tell(user.id, { type: 'MESSAGES_CONTEXT_DELETED', payload: { conversationId: conversation.id, messageIds } });
    open(conversation);
    tell(user.id, { type: 'conversation.updated', payload: { conversationId: conversation.id } });
  },

  /** The characters here remember only how often they have said what. */
  'POST /sessions/:id/reset-memory': ({ user, params }) =>
    void conversations.patch(characterChatFor(user, params.id).conversation.id, { turns: {} }),
});
