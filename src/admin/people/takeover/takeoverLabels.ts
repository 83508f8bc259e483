import type { TakeoverConversation } from '#core/api/admin/takeover.ts';
import { timeSince } from '#core/status/serviceClock.ts';

export function takeoverChannelLabel(channelType: string): string {
  if (channelType === 'wechat_group') return '微信群聊';
  return channelType === 'wechat_personal' ? '微信私聊' : '平台内部';
}

export const takeoverCategoryLabel = (sessionMode: string) => (sessionMode === 'im' ? 'IM 应用' : '其他类别');

export const takeoverTitle = ({ type, name, character }: TakeoverConversation): string =>
  type === 'group' ? (name ?? '群聊') : character?.name || name || '未知角色';

export function takeoverActingCharacterName(
  { type, members, character }: TakeoverConversation,
  actingId: string | null,
): string {
  const member = members.find(({ characterId }) => characterId === actingId);
  return (type === 'group' ? member?.characterName : character?.name) || '角色';
}

export function formatTakeoverRelativeTime(time: string): string {
  const { minutes, hours, days } = timeSince(time);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return '刚刚';
  if (minutes < 60) return `${minutes}分钟前`;
  return days < 1 ? `${hours}小时前` : `${days}天前`;
}
