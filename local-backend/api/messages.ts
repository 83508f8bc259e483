import { filled, pick, records, text } from '../server/read.ts';
import type { MessagePart, ServerMessagePage } from '#core/messages/types.ts';
import { tell } from '../server/hub.ts';
import { refuse } from '../server/refusal.ts';
import { userRoutes } from '../server/router.ts';
import { answer, deliver } from '../characters/reply.ts';
import {
  changeMember,
  conversationFor,
  conversationView,
  conversations,
  visibleMessages,
} from '../records/conversations.ts';
import { addMessage, messages, messageView, type Message } from '../records/messages.ts';

const PAGE = 50;

export const messageRoutes = userRoutes({
  'GET /conversations': ({ user }) => ({
    conversations: conversations
      .all()
      .filter(({ sessionKind, members }) => sessionKind === 'main' && members.some(({ id }) => id === user.id))
      .map((conversation) => conversationView(conversation, user.id))
      .toSorted((a, b) => (b.lastMessageAt ?? '').localeCompare(a.lastMessageAt ?? '')),
  }),

  'GET /conversations/:id/messages': ({ params, query, user }): ServerMessagePage => {
    const { conversation, member } = conversationFor(user, params.id);
    const all = visibleMessages(conversation, member);
    const after = query['afterSeq'];
    if (after !== undefined)
      return { messages: all.filter(({ seq }) => seq > Number(after)).map(messageView), hasMore: false };
    const older = query['before'] === undefined ? all : all.filter(({ seq }) => seq < Number(query['before']));
    const page = older.slice(-Math.min(Number(query['limit'] ?? PAGE), 200));
    return { messages: page.map(messageView), hasMore: page.length < older.length };
  },

  'POST /conversations/:id/messages': ({ params, body, user }) => {
    const { conversation, member } = conversationFor(user, params.id);
    if (member.leftAtSeq !== undefined || conversation.status === 'dissolved') {
      return refuse(403, 'NOT_A_MEMBER', '你已不在这个群聊中');
    }
    const clientMsgId = filled(body['clientMsgId']);
    const known = messages
      .of(conversation.id)
      .findLast((message) => clientMsgId && message.clientMsgId === clientMsgId && message.sender.id === user.id);
    if (known) return { message: messageView(known) };

    const fileId = filled(body['fileId']);
    const message = addMessage(conversation.id, {
      sender: { kind: 'user', id: user.id },
      content: text(body['content']),
      contentType: text(body['contentType'], 'text'),
      ...(clientMsgId && { clientMsgId }),
      ...(Array.isArray(body['parts']) && { parts: records(body['parts']) as unknown as MessagePart[] }),
      ...(fileId && { fileId }),
      ...pick<Message, 'imageWidth' | 'imageHeight'>(body, ['imageWidth', 'imageHeight']),
    });
    changeMember(conversation, user.id, { readSeq: message.seq });
    deliver(conversation, message);
    answer(conversation, message);
    return { message: messageView(message) };
  },

  'POST /conversations/:id/messages/read': ({ params, body, user }) => {
    const { conversation, member } = conversationFor(user, params.id);
    const readSeq = messages.get(text(body['lastReadMsgId']))?.seq ?? 0;
    if (readSeq <= member.readSeq) return;
    changeMember(conversation, user.id, { readSeq });
    tell(user.id, {
      type: 'conversation.updated',
      payload: { conversationId: conversation.id, reason: 'read', readSeq },
    });
    tell(user.id, { type: 'badge.updated' });
  },
});
