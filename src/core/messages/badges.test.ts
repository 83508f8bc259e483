import { describe, expect, it } from 'vitest';
import {
  applyRedDotPreferences,
  badgeForScope,
  type BadgeSummary,
  clearConversationUnread,
  formatBadgeCount,
  notificationCategoryToTab,
  unreadElsewhere,
} from './badges.ts';

const summary: BadgeSummary = {
  conversations: {
    totalUnread: 5,
    perConversation: [
      { conversationId: 'a', unread: 3 },
      { conversationId: 'b', unread: 0 },
      { conversationId: 'late', unread: 9 },
    ],
  },
  notifications: { total: 10, byCategory: { friend_request: 1, mention: 2, system: 3, group_notice: 4 } },
  features: { hasUnseenMoments: true },
};

const value = (shown: BadgeSummary | undefined) =>
  (['messages', 'profile', 'contacts', 'posts'] as const).map((scope) => {
    const badge = badgeForScope(shown, scope);
    return badge.kind === 'count-dot' ? badge.value : badge.kind;
  });

describe('badges', () => {
  it('leave out the kinds that the device was told not to mark, but never group notices', () => {
    const on = { redDotFriendRequest: true, redDotMention: true, redDotSystem: true };
    const off = { redDotFriendRequest: false, redDotMention: false, redDotSystem: false };
    const noSystem = applyRedDotPreferences(summary, { ...on, redDotSystem: false });
    expect(noSystem.notifications.total).toBe(7);
    expect(value(noSystem)).toEqual([5, 1, 5, 'plain-dot']);
    expect(value(applyRedDotPreferences(summary, off))).toEqual([5, 'none', 4, 'plain-dot']);
    expect(value(undefined)).toEqual(['none', 'none', 'none', 'none']);
  });

  it('lose a conversation’s count when it is read', () => {
    const read = clearConversationUnread(summary, 'a');
    expect(read.conversations.totalUnread).toBe(2);
    expect(read.conversations.perConversation[0]).toEqual({ conversationId: 'a', unread: 0 });
    expect(clearConversationUnread(summary, 'b')).toBe(summary);
    expect(clearConversationUnread(summary, 'unknown')).toBe(summary);
  });

  it('count what waits in other conversations, never below zero', () => {
    expect([unreadElsewhere(summary, 'a'), unreadElsewhere(summary, 'late'), unreadElsewhere(summary, null)]).toEqual([
      2, 0, 0,
    ]);
  });

  it('show counts up to 99', () => {
    expect([-1, 0, 7, 99, 100].map(formatBadgeCount)).toEqual(['', '', '7', '99', '99+']);
  });

  it('know the tab of each notification category', () => {
    expect(['friend_request', 'mention', 'group_notice', 'constructor'].map(notificationCategoryToTab)).toEqual([
      'friend-request',
      'mention',
      'system',
      undefined,
    ]);
  });
});
