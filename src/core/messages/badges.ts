import { oneOf } from '#core/lib/read.ts';
import type { NotificationPrefs } from '#core/status/notificationPrefs.ts';

export type NotificationCategory = 'friend_request' | 'mention' | 'system' | 'group_notice';
export type NotificationCounts = Readonly<Record<NotificationCategory, number>>;

/** What is unread, as the backend counts it. */
export interface BadgeSummary {
  readonly conversations: {
    readonly totalUnread: number;
    readonly perConversation: readonly { readonly conversationId: string; readonly unread: number }[];
  };
  readonly notifications: { readonly total: number; readonly byCategory?: NotificationCounts };
  readonly features?: { readonly hasUnseenMoments?: boolean };
}

const noCounts: NotificationCounts = { friend_request: 0, mention: 0, system: 0, group_notice: 0 };

const sum = (counts: NotificationCounts) =>
  counts.friend_request + counts.mention + counts.system + counts.group_notice;

/** The summary without the kinds that this device was told not to mark. Group notices always count. */
export function applyRedDotPreferences(
  summary: BadgeSummary,
  prefs: Pick<NotificationPrefs, 'redDotFriendRequest' | 'redDotMention' | 'redDotSystem'>,
): BadgeSummary {
  const counts = summary.notifications.byCategory ?? noCounts;
  const byCategory = {
    friend_request: prefs.redDotFriendRequest ? counts.friend_request : 0,
    mention: prefs.redDotMention ? counts.mention : 0,
    system: prefs.redDotSystem ? counts.system : 0,
    group_notice: counts.group_notice,
  };
  return { ...summary, notifications: { total: sum(byCategory), byCategory } };
}

export interface ScopeBadge {
  kind: 'none' | 'count-dot' | 'attention-dot' | 'plain-dot';
  value: number;
}

export type BadgeScope = 'messages' | 'profile' | 'contacts' | 'posts';

const NO_BADGE: ScopeBadge = { kind: 'none', value: 0 };

/** The badge of a place in the navigation. */
export function badgeForScope(summary: BadgeSummary | undefined, scope: BadgeScope): ScopeBadge {
  if (!summary) return NO_BADGE;
  if (scope === 'posts') return summary.features?.hasUnseenMoments ? { kind: 'plain-dot', value: 0 } : NO_BADGE;
  const { friend_request, system, group_notice } = summary.notifications.byCategory ?? noCounts;
  const value = {
    messages: summary.conversations.totalUnread,
    profile: friend_request + system,
    contacts: friend_request + group_notice,
  }[scope];
  return value > 0 ? { kind: 'count-dot', value } : NO_BADGE;
}

export const unreadForConversation = (summary?: BadgeSummary, conversationId?: string | null): number =>
  summary?.conversations.perConversation.find((entry) => entry.conversationId === conversationId)?.unread ?? 0;

/** Unread messages outside the open conversation. */
export const unreadElsewhere = (summary?: BadgeSummary, conversationId?: string | null): number =>
  summary && conversationId
    ? Math.max(0, summary.conversations.totalUnread - unreadForConversation(summary, conversationId))
    : 0;

/** The same summary when nothing was unread there, so that the cache sees no change. */
export function clearConversationUnread<S extends BadgeSummary | undefined>(summary: S, conversationId: string): S {
  const removed = unreadForConversation(summary, conversationId);
  if (!summary || removed <= 0) return summary;
  const { totalUnread, perConversation } = summary.conversations;
  return {
    ...summary,
    conversations: {
      totalUnread: Math.max(0, totalUnread - removed),
      perConversation: perConversation.map((entry) =>
        entry.conversationId === conversationId ? { ...entry, unread: 0 } : entry,
      ),
    },
  };
}

export function countNotifications(counts: NotificationCounts | undefined, category: NotificationCategory | 'all') {
  if (!counts) return 0;
  return category === 'all' ? sum(counts) : counts[category];
}

export const countFriendRequests = (summary?: BadgeSummary): number =>
  countNotifications(summary?.notifications.byCategory, 'friend_request');

export const countGroupNotices = (summary?: BadgeSummary): number =>
  countNotifications(summary?.notifications.byCategory, 'group_notice');

export function notificationCategoryToTab(category: string) {
  if (category === 'friend_request') return 'friend-request';
  return oneOf(['mention', 'system'], category === 'group_notice' ? 'system' : category, undefined);
}

export const formatBadgeCount = (count: number): string => (count <= 0 ? '' : count > 99 ? '99+' : String(count));
