import type { Notification, NotificationPage } from '#core/api/notifications.ts';
import type { BadgeSummary } from '#core/messages/badges.ts';
import { conversations, memberOf, unreadCount } from '../../records/conversations.ts';
import { notices, type Notice, type NotificationCategory } from '../../records/notifications.ts';
import type { User } from '../../records/users.ts';
import { say } from '../../server/context.ts';
import { tell } from '../../server/hub.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

interface Filter {
  category?: unknown;
  /** "group" keeps what comes from groups. */
  scope?: unknown;
}

/** Newest first. */
const noticesOf = (user: User, { category, scope }: Filter): Notice[] =>
  notices
    .of(user.id)
    .filter((notice) => !category || notice.category === category)
    .filter((notice) => scope !== 'group' || notice.category === 'group_notice')
    .toReversed();

const noticeView = ({ userId, title, body, ...notice }: Notice): Notification => ({
  ...notice,
  title: say(title),
  body: say(body),
});

function markRead(user: User, read: readonly Notice[]): void {
  for (const { id, isRead } of read) if (!isRead) notices.patch(id, { isRead: true });
  tell(user.id, { type: 'notification.updated', payload: { reason: 'read' } });
  tell(user.id, { type: 'badge.updated' });
}

export const notificationRoutes = userRoutes({
  'GET /notifications': ({ user, query }): NotificationPage => {
    const all = noticesOf(user, query).filter(({ isRead }) => !query['unreadOnly'] || !isRead);
    const start = all.findIndex(({ id }) => id === query['cursorId']) + 1;
    const items = all.slice(start, start + Number(query['limit'] ?? 20));
    const last = start + items.length < all.length ? items.at(-1) : undefined;
    return { items: items.map(noticeView), nextCursor: last?.createdAt ?? null, nextCursorId: last?.id ?? null };
  },

  'POST /notifications/:id/read': ({ user, params }) => {
    const notice = notices.need(params.id);
    if (notice.userId !== user.id) return refuse(404, 'NOT_FOUND', 'No such notification.');
    return markRead(user, [notice]);
  },
  'POST /notifications/read-all': ({ user, body }) => markRead(user, noticesOf(user, body)),
  'POST /notifications/clear': ({ user, body }) => {
    for (const { id } of noticesOf(user, body)) notices.delete(id);
    markRead(user, []);
  },

  'GET /badges/summary': ({ user }): BadgeSummary => {
    const perConversation = conversations.all().flatMap((conversation) => {
      const member = memberOf(conversation, user.id);
      const unread = member && conversation.sessionKind === 'main' ? unreadCount(conversation, member) : 0;
      return unread ? { conversationId: conversation.id, unread } : [];
    });
    const unreadNotices = notices.of(user.id).filter(({ isRead }) => !isRead);
    const count = (wanted: NotificationCategory) => unreadNotices.filter(({ category }) => category === wanted).length;
    return {
      conversations: { totalUnread: perConversation.reduce((sum, { unread }) => sum + unread, 0), perConversation },
      notifications: {
        total: unreadNotices.length,
        byCategory: {
          friend_request: count('friend_request'),
          mention: count('mention'),
          system: count('system'),
          group_notice: count('group_notice'),
        },
      },
      features: { hasUnseenMoments: false },
    };
  },
});
