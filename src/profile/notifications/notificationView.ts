import type { Notification } from '#core/api/notifications.ts';
import { notificationCategoryToTab } from '#core/messages/badges.ts';
import { timeSince } from '#core/status/serviceClock.ts';
import { paths } from '#shell/navigation/paths.ts';

export const NOTIFICATION_TABS = [
  { key: 'all', label: '全部' },
  { key: 'friend_request', label: '好友请求' },
  { key: 'mention', label: '@提及' },
  { key: 'system', label: '系统' },
  { key: 'group_notice', label: '群通知' },
] as const;

export type NotificationTab = (typeof NOTIFICATION_TABS)[number]['key'];
export type NotificationScope = 'group' | undefined;

const chineseDate = new Intl.DateTimeFormat('zh-CN');

export function formatNotificationTime(time: string): string {
  const { minutes, hours, days } = timeSince(time);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return '刚刚';
  if (hours < 1) return `${minutes} 分钟前`;
  if (days < 1) return `${hours} 小时前`;
  return days < 30 ? `${days} 天前` : chineseDate.format(new Date(time));
}

export const toNotificationViewModel = (raw: Notification, { pulseAnimation }: { pulseAnimation: boolean }) => ({
  id: raw.id,
  title: raw.title,
  body: raw.body,
  timeLabel: formatNotificationTime(raw.createdAt),
  iconKey: notificationCategoryToTab(raw.category),
  showUnreadDot: !raw.isRead,
  unreadDotAnimated: !raw.isRead && pulseAnimation,
});

export function notificationTargetPath({ target, category }: Pick<Notification, 'target' | 'category'>): string | null {
  if (target?.kind === 'friends') return category === 'friend_request' ? paths.friendRequests : paths.friends;
  if (target?.kind === 'character' && target.characterId) return paths.character(target.characterId);
  if (target?.kind !== 'conversation' || !target.conversationId) return null;
  const pathOf = target.conversationType === 'group' ? paths.groupChat : paths.privateChat;
  return pathOf(target.conversationId);
}
