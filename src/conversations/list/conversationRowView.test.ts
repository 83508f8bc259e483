import { expect, test } from 'vitest';
import type { Conversation } from '#core/messages/types.ts';
import { buildConversationRowViewModel, fitPreviewToOneLine } from './conversationRowView.ts';

test.each([
  ['# 标题\n\n第一段\n\n**最后**一段，\n换行也_算_一行', '最后一段， 换行也算一行'],
  ['- 看[这里](https://example.org)，别看 `那里`\r\n\r\n', '看这里，别看 那里'],
  ['~~旧的~~\r新的', '旧的 新的'],
  ['2 * 3 = 6', '2 * 3 = 6'],
  ['  ', ''],
])('%j is previewed as "%s"', (message, preview) => {
  expect(fitPreviewToOneLine(message, 0)).toBe(preview);
});

const conversation = {
  type: 'private',
  status: 'online',
  lastMessage: '你好',
  lastMessageTime: '',
  character: { id: 'c', name: '小满', ownerUserId: 'other', ownerNickname: '阿屿' },
} as Conversation;
const unavailable = { ...conversation, availabilityStatus: 'unavailable' as const };

test.each([
  ['a character', conversation, { previewText: '你好', previewTone: 'muted', showStatusDot: true, badgeLabel: null }],
  [
    'a conversation that is gone',
    { ...unavailable, unavailableReason: 'deleted' as const },
    { previewText: '该会话已失效', previewTone: 'warning', availabilityBadgeLabel: '已失效' },
  ],
  [
    'one without access',
    { ...unavailable, unavailableReason: 'access_revoked' as const },
    { previewText: '无法继续发送消息', availabilityBadgeLabel: '不可发送' },
  ],
  [
    'a character’s markup',
    { ...conversation, type: 'group' as const, lastMessage: '*a*_b_', lastMessageSenderType: 'agent' },
    { previewText: 'ab' },
  ],
  [
    'the same signs of a person',
    { ...conversation, type: 'group' as const, lastMessage: '*a*_b_', lastMessageSenderType: 'user' },
    { previewText: '*a*_b_' },
  ],
  [
    'a quiet group',
    { ...conversation, type: 'group' as const, lastMessage: '' },
    { previewText: '暂无消息', showStatusDot: false },
  ],
])('%s', (_name, shown, view) => {
  expect(buildConversationRowViewModel(shown, { previewWidth: 0, currentUserId: 'me' })).toMatchObject(view);
});

test('another user’s character is told from the own one of the same name', () => {
  const options = { previewWidth: 0, currentUserId: 'me', ownedCharacterNames: new Set(['小满']) };
  expect(buildConversationRowViewModel(conversation, options).badgeLabel).toBe('@阿屿 的角色');
});
