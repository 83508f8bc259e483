import { expect, test } from 'vitest';
import { ApiError } from '#core/http/apiError.ts';
import {
  markConversationUnavailable,
  normalizeConversation,
  unavailableReasonFromError,
  updateCharacterPresence,
  updateConversationPreview,
} from './conversations.ts';
import type { ChatMessage, Conversation, ServerConversation } from './types.ts';

const character = { id: 'x', name: 'Mei', avatarUrl: 'https://a/mei.png', presenceStatus: 'busy' };
const peerUser = { id: 'u', userHandle: 'kojo' };

test.each<[Partial<ServerConversation>, Partial<Conversation>]>([
  [
    { character, name: 'own' },
    { name: 'Mei', avatar: 'https://a/mei.png', status: 'busy' },
  ],
  [
    { character: { id: 'x', name: '' }, avatarUrl: 'https://a/own.png' },
    { name: '', avatar: 'https://a/own.png' },
  ],
  [{ peerUser }, { name: 'kojo', status: 'offline', avatar: null }],
  [{}, { name: '未知角色', lastMessage: '', unread: 0, groupAvatarMembers: [] }],
  [
    { type: 'group', character },
    { name: '群聊', avatar: null },
  ],
])('a conversation with %o shows %o', (server, shown) => {
  expect(normalizeConversation({ id: 'c', type: 'private', ...server })).toMatchObject(shown);
});

const list = ['a', 'b'].map((id) => normalizeConversation({ id, type: 'private', character, lastMessageSeq: 5 }));
const reply = (seq: number | null): ChatMessage => ({
  id: 'm',
  seq,
  role: 'agent',
  content: `text ${seq}`,
  timestamp: 't',
});

test('each reply counts once and an older one changes nothing, but both bring the conversation to the top', () => {
  const after = [6, 6, 7, 4].reduce((now, seq) => updateConversationPreview(now, 'b', reply(seq)), list);
  expect(after.map(({ id }) => id)).toEqual(['b', 'a']);
  expect(after[0]).toMatchObject({ unread: 2, unreadCount: 2, lastMessage: 'text 7', lastMessageSeq: 7 });
  const seen = updateConversationPreview(after, 'b', reply(8), { viewedConversationId: 'b' });
  expect(seen[0]).toMatchObject({ unread: 0, lastMessage: 'text 8' });
});

test('presence and loss of access reach the list', () => {
  expect(updateCharacterPresence(list, 'x', 'away')[1]).toMatchObject({
    status: 'offline',
    character: { presenceStatus: 'away' },
  });
  const reasons = [403, 404, 500].map((status) => unavailableReasonFromError(new ApiError({}, status)));
  expect(reasons).toEqual(['access_revoked', 'deleted', null]);
  expect(markConversationUnavailable(list, 'a', 'deleted')[0]).toMatchObject({
    availabilityStatus: 'unavailable',
    lastMessage: '该会话已失效',
  });
});
