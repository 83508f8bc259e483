import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import {
  fieldsOf,
  filledText,
  type Loose,
  number,
  oneOf,
  optionalText,
  readList,
  readOne,
  records,
  text,
} from '#core/lib/read.ts';
import type { BadgeSummary, NotificationCategory } from '#core/messages/badges.ts';

export interface Notification {
  id: string;
  title: string;
  body: string;
  createdAt: string;
  isRead: boolean;
  category: string;
  type?: string;
  target?: {
    kind: 'conversation' | 'character' | 'friends' | 'none';
    conversationType?: string;
    conversationId?: string;
    characterId?: string;
  };
  conversationAvatarUrl?: string | null;
  conversationName?: string | null;
  actorName?: string | null;
}

export interface NotificationPage {
  items: Notification[];
  /** There is a next page only when both are present. */
  nextCursor?: string | null;
  nextCursorId?: string | null;
}

interface NotificationOptions {
  limit?: number;
  cursor?: string;
  cursorId?: string;
  unreadOnly?: boolean;
  category?: string;
  scope?: string;
}

export async function getBadgeSummary(): Promise<BadgeSummary> {
  const answer = fieldsOf(await api.get('/badges/summary'));
  const { totalUnread, perConversation } = fieldsOf(answer.conversations);
  const { total, byCategory } = fieldsOf(answer.notifications);
  const count = (category: NotificationCategory) => number(fieldsOf(byCategory)[category], 0);
  return {
    conversations: {
      totalUnread: number(totalUnread, 0),
      perConversation: records(perConversation).map((entry) => ({
        conversationId: text(entry.conversationId),
        unread: number(entry.unread, 0),
      })),
    },
    notifications: {
      total: number(total, 0),
      byCategory: {
        friend_request: count('friend_request'),
        mention: count('mention'),
        system: count('system'),
        group_notice: count('group_notice'),
      },
    },
    features: { hasUnseenMoments: fieldsOf(answer.features).hasUnseenMoments === true },
  };
}

const readTarget = (raw: Loose): Notification['target'] => ({
  kind: oneOf(['conversation', 'character', 'friends'], raw.kind, 'none'),
  conversationType: optionalText(raw.conversationType),
  conversationId: optionalText(raw.conversationId),
  characterId: optionalText(raw.characterId),
});

function readNotification(raw: Loose): Notification | undefined {
  const id = filledText(raw.id);
  if (!id) return undefined;
  return {
    id,
    title: text(raw.title),
    body: text(raw.body),
    createdAt: text(raw.createdAt),
    isRead: raw.isRead === true,
    category: text(raw.category),
    type: optionalText(raw.type),
    target: readOne(raw.target, readTarget),
    conversationAvatarUrl: optionalText(raw.conversationAvatarUrl),
    conversationName: optionalText(raw.conversationName),
    actorName: optionalText(raw.actorName),
  };
}

export async function listNotifications(options: NotificationOptions = {}): Promise<NotificationPage> {
  const query = {
    limit: options.limit || undefined,
    cursor: options.cursor || undefined,
    cursorId: options.cursorId || undefined,
    unreadOnly: options.unreadOnly || undefined,
    category: options.category || undefined,
    scope: options.scope || undefined,
  };
  const { items, nextCursor, nextCursorId } = fieldsOf(await api.get('/notifications', query));
  return {
    items: readList(items, readNotification),
    nextCursor: optionalText(nextCursor),
    nextCursorId: optionalText(nextCursorId),
  };
}

export const markNotificationReadById = (notificationId: string) =>
  api.post<void>(apiPath`/notifications/${notificationId}/read`, {});
export const markAllNotificationsRead = (category?: string, scope?: string) =>
  api.post<void>('/notifications/read-all', { category: category || undefined, scope: scope || undefined });
export const clearNotifications = (filter: { scope?: string } = {}) => api.post<void>('/notifications/clear', filter);
