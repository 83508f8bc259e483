import type { MessageSearchHit } from '#core/api/conversations.ts';
import type { MessagePart, ServerMessage, ServerMessagePage } from '#core/messages/types.ts';
import { answer } from '../../characters/reply.ts';
import { deliver, interrupt } from '../../characters/write.ts';
import {
  announce,
  changeMember,
  characterChatFor,
  conversationFor,
  conversations,
  isActive,
  memberOf,
  tellMembers,
  visibleMessages,
  writableConversationFor,
} from '../../records/conversations.ts';
import { conversationView } from '../../records/conversationViews.ts';
import { files } from '../../records/files.ts';
import { addMessage, eraseMessages, messages, messageView, senderName, type Message } from '../../records/messages.ts';
import type { User } from '../../records/users.ts';
import { after, say } from '../../server/context.ts';
import { sendFrame, tell, type FrameTable } from '../../server/hub.ts';
import { filled, pick, records, text, texts, type Loose } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import { mayRead } from '../core/files.ts';

const PAGE = 50;
const MAX_PAGE = 200;
const SEARCH_RESULTS = 20;
/** Messages shown on either side of one that was searched for. */
const AROUND = 20;

/** What a client's message holds; it may only carry files that its sender can read. */
function contentOf(user: User, body: Loose): Pick<Message, 'content' | 'contentType'> & Partial<Message> {
  const parts = records(body['parts']) as unknown as MessagePart[];
  const fileId = filled(body['fileId']);
  for (const id of [fileId, ...parts.map((part) => part.fileId)]) {
    if (id && !mayRead(user, files.need(id))) refuse(403, 'FORBIDDEN', 'This file belongs to somebody else.');
  }
  const contentType = text(body['contentType'], 'text');
  return {
    content: text(body['content']),
    contentType,
    ...(parts.length && { parts }),
    ...(fileId && { fileId }),
    ...pick<Message, 'imageWidth' | 'imageHeight'>(body, ['imageWidth', 'imageHeight']),
    ...(contentType === 'voice' && { transcriptStatus: 'processing' }),
  };
}

/** Nobody listens here, so the transcript says only what it is. */
function transcribe({ id, conversationId }: Message): void {
  after(1500, () => {
    const { recalled, deleted } = messages.need(id);
    if (recalled || deleted) return;
    const content = say({ zh: '（一段语音）', en: '（a voice message）' });
    const payload = { conversationId, messageId: id, content, transcriptStatus: 'done' };
    messages.patch(id, { content, transcriptStatus: 'done' });
    tellMembers(conversations.need(conversationId), { type: 'MESSAGE_TRANSCRIPT_UPDATED', payload });
  });
}

const toHit = (message: Message): MessageSearchHit => ({
  messageId: message.id,
  source: 'chat',
  content: say(message.content),
  senderType: message.sender.kind,
  senderId: message.sender.id,
  senderName: senderName(message.sender),
  createdAt: message.createdAt,
});

export const messageRoutes = userRoutes({
  'GET /conversations': ({ user }) => ({
    conversations: conversations
      .all()
      .filter((conversation) => conversation.sessionKind !== 'wechat' && memberOf(conversation, user.id))
      .map((conversation) => conversationView(conversation, user.id))
      .toSorted((a, b) => (b.lastMessageAt ?? '').localeCompare(a.lastMessageAt ?? '')),
  }),

  'GET /conversations/:id/messages': ({ params, query, user }): ServerMessagePage => {
    const { conversation, member } = conversationFor(user, params.id);
    const all = visibleMessages(conversation, member);
    const { afterSeq, before = Infinity, limit = PAGE } = query;
    if (afterSeq !== undefined) {
      return { messages: all.filter(({ seq }) => seq > Number(afterSeq)).map(messageView), hasMore: false };
    }
    const older = all.filter(({ seq }) => seq < Number(before));
    const page = older.slice(-Math.min(Number(limit), MAX_PAGE));
    return { messages: page.map(messageView), hasMore: page.length < older.length };
  },

  'POST /conversations/:id/messages': ({ params, body, user }) => {
    const { conversation } = writableConversationFor(user, params.id);
    const clientMsgId = filled(body['clientMsgId']);
    const known = messages
      .of(conversation.id)
      .findLast((each) => clientMsgId && each.clientMsgId === clientMsgId && each.sender.id === user.id);
    if (known) return { message: messageView(known) };

    const message = addMessage(conversation.id, {
      ...contentOf(user, body),
      ...(clientMsgId && { clientMsgId }),
      sender: { kind: 'user', id: user.id },
    });
    changeMember(conversation, user.id, { readSeq: message.seq });
    deliver(conversation, message);
    if (message.contentType === 'voice') transcribe(message);
    answer(conversation, message);
    return { message: messageView(message) };
  },

  'GET /conversations/:id/messages/search': ({ params, query, user }) => {
    const { conversation, member } = conversationFor(user, params.id);
    const wanted = text(query['q']).toLowerCase();
    const found = visibleMessages(conversation, member)
      .filter((message) => message.contentType === 'text' && !message.recalled)
      .filter(({ content }) => wanted && say(content).toLowerCase().includes(wanted));
    return {
      results: found
        .toReversed()
        .slice(0, Number(query['limit'] ?? SEARCH_RESULTS))
        .map(toHit),
    };
  },

  'GET /conversations/:id/messages/context': ({ params, query, user }): { messages: ServerMessage[] } => {
    const { conversation, member } = conversationFor(user, params.id);
    const all = visibleMessages(conversation, member);
    const at = all.findIndex(({ id }) => id === query['messageId']);
    if (at < 0) return refuse(404, 'NOT_FOUND', 'No such message.');
    return { messages: all.slice(Math.max(0, at - AROUND), at + AROUND + 1).map(messageView) };
  },

  'POST /conversations/:id/messages/read': ({ params, body, user }) => {
    const { conversation, member } = conversationFor(user, params.id);
    const lastRead = messages.get(text(body['lastReadMsgId']));
    const readSeq = lastRead?.conversationId === conversation.id ? lastRead.seq : 0;
    if (readSeq <= member.readSeq) return;
    changeMember(conversation, user.id, { readSeq });
    const payload = { conversationId: conversation.id, reason: 'read', readSeq };
    tell(user.id, { type: 'conversation.updated', payload });
    tell(user.id, { type: 'badge.updated' });
  },

  'POST /conversations/:id/messages/:messageId/recall': ({ params, user }) => {
    const { conversation } = writableConversationFor(user, params.id);
    const message = messages.need(params.messageId);
    const isOwn = message.sender.id === user.id && message.conversationId === conversation.id;
    if (!isOwn) return refuse(403, 'FORBIDDEN', '只能撤回自己的消息');
    messages.patch(message.id, { recalled: true });
    const payload = { conversationId: conversation.id, messageId: message.id };
    tellMembers(conversation, { type: 'MESSAGE_RECALLED', payload });
    return { success: true, ...payload };
  },

  /** Takes a message away for this user only. */
  'DELETE /conversations/:id/messages/:messageId': ({ params, user }) => {
    const { conversation } = conversationFor(user, params.id);
    const message = messages.need(params.messageId);
    if (message.conversationId !== conversation.id) return refuse(404, 'NOT_FOUND', 'No such message.');
    messages.patch(message.id, { hiddenFor: [...new Set(message.hiddenFor).add(user.id)] });
    const payload = { conversationId: conversation.id, messageId: message.id };
    return tell(user.id, { type: 'MESSAGE_DELETED', payload });
  },

  /** Takes messages out of the history for good, so that the character forgets them, too. */
  'POST /conversations/:id/messages/context-delete': ({ params, body, user }) => {
    const { conversation } = characterChatFor(user, params.id);
    const messageIds = texts(body['messageIds']).filter((id) => messages.get(id)?.conversationId === conversation.id);
    eraseMessages(messageIds);
    tellMembers(conversation, {
      type: 'MESSAGES_CONTEXT_DELETED',
      payload: { conversationId: conversation.id, messageIds },
    });
    announce(conversation);
    const last = messages.of(conversation.id).findLast(({ sender, deleted }) => sender.id === user.id && !deleted);
    const regenerateQueued = body['regenerate'] === true && last !== undefined;
    if (regenerateQueued) answer(conversation, last);
    return { messageIds, regenerateQueued };
  },
});

export const messageFrames: FrameTable = {
  chat_interrupt: ({ user, frame, connection }) => {
    const conversation = conversations.get(text(frame['sessionId']));
    if (conversation && isActive(memberOf(conversation, user.id)))
      interrupt(conversation.id, text(frame['streamMessageId']));
    sendFrame(connection, { type: 'chat_interrupt_ack' });
  },
};
