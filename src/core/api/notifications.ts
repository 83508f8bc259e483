import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import type { BadgeSummary } from '#core/messages/badges.ts';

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

export const getBadgeSummary = () => api.get<BadgeSummary>('/badges/summary');

export const listNotifications = (options: NotificationOptions = {}) =>
  api.get<NotificationPage>('/notifications', {
    limit: options.limit || undefined,
    cursor: options.cursor || undefined,
    cursorId: options.cursorId || undefined,
    unreadOnly: options.unreadOnly || undefined,
    category: options.category || undefined,
    scope: options.scope || undefined,
  });
export const markNotificationReadById = (notificationId: string) =>
  api.post<void>(apiPath`/notifications/${notificationId}/read`, {});
export const markAllNotificationsRead = (category?: string, scope?: string) =>
  api.post<void>('/notifications/read-all', { category: category || undefined, scope: scope || undefined });
export const clearNotifications = (filter: { scope?: string } = {}) => api.post<void>('/notifications/clear', filter);
