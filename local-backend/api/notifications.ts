import { conversations, memberOf, unreadCount } from '../records/conversations.ts';
import { userRoutes } from '../server/router.ts';

export const notificationRoutes = userRoutes({
  'GET /badges/summary': ({ user }) => {
    const perConversation = conversations.all().flatMap((conversation) => {
      const member = memberOf(conversation, user.id);
      if (!member || conversation.sessionKind !== 'main') return [];
      return { conversationId: conversation.id, unread: unreadCount(conversation, member) };
    });
    return {
      conversations: {
        totalUnread: perConversation.reduce((sum, { unread }) => sum + unread, 0),
        perConversation: perConversation.filter(({ unread }) => unread > 0),
      },
      notifications: { total: 0, byCategory: { friend_request: 0, mention: 0, system: 0, group_notice: 0 } },
      features: { hasUnseenMoments: false },
    };
  },
});
