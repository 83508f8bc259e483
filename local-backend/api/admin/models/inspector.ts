import * as v from 'valibot';
import type { ConversationInspection, MessageAnnotation } from '#core/api/admin/inspector.ts';
import { annotations } from '../../../records/annotations.ts';
import { conversations } from '../../../records/conversations.ts';
import { nameOf } from '../../../records/conversationViews.ts';
import { type Message, messages } from '../../../records/messages.ts';
import { traces, traceView } from '../../../records/traces.ts';
import { say } from '../../../server/context.ts';
import { staffRoutes } from '../../../server/router.ts';
import { users } from '../../../server/users.ts';

const RECENT_TRACES = 200;

const Annotation = v.object({
  verdict: v.picklist(['good', 'acceptable', 'needs_fix', 'bad']),
  note: v.nullish(v.string(), null),
});

function statusOf({ deleted, recalled }: Message): string {
  if (deleted) return 'deleted';
  return recalled ? 'recalled' : 'sent';
}

export const inspectorRoutes = staffRoutes({
  'GET /v1/admin/debug/conversations/:id': ({ params }): ConversationInspection => {
    const conversation = conversations.need(params.id);
    const people = conversation.members.flatMap(({ kind, id }) => (kind === 'user' && users.get(id)) || []);
    const ownTraces = traces.all().filter(({ conversationId }) => conversationId === conversation.id);
    return {
      conversation: {
        characterName: nameOf(conversation, people[0]?.id),
        userLabel: people.map(({ nickname }) => say(nickname)).join('、'),
        type: conversation.type,
      },
      messages: messages.of(conversation.id).map((message) => ({
        id: message.id,
        senderType: message.sender.kind,
        createdAt: message.createdAt,
        contentType: message.contentType,
        status: statusOf(message),
        content: say(message.content),
      })),
      recentTraces: ownTraces.slice(-RECENT_TRACES).toReversed().map(traceView),
    };
  },

  'GET /v1/admin/messages/:id/annotations': ({ params }): { annotations: MessageAnnotation[] } => {
    const annotation = annotations.get(messages.need(params.id).id);
    return { annotations: annotation ? [annotation] : [] };
  },

  'PUT /v1/admin/messages/:id/annotations': ({ user, params, readBody }): MessageAnnotation =>
    annotations.put({ ...readBody(Annotation), id: messages.need(params.id).id, byUserId: user.id }),
});
