import type { QueryClient } from '@tanstack/react-query';
import { createMessagePage } from '#core/messages/model.ts';
import { updateCachedMessages } from '#core/messages/queries.ts';
import type { ChatMessage, Conversation } from '#core/messages/types.ts';
import { mockConversations, mockMessages } from '#core/session/mock.ts';

type MockConversation = (typeof mockConversations)[number];
type GuestTrialTurn = (typeof mockMessages)[number];

/** The samples of mock mode as the screens know them: the first is a private chat, the others are groups. */
const mockConversationToListEntry = (mock: MockConversation, index: number): Conversation => ({
  id: mock.id,
  type: index === 0 ? 'private' : 'group',
  character: {
    id: mock.agentId,
    name: mock.agentName,
    avatarUrl: mock.agentAvatar,
    targetLayer: 'user_character',
    runtimeRole: 'public_character',
  },
  name: mock.agentName,
  avatar: mock.agentAvatar,
  groupAvatarMembers: [],
  worldName: index === 0 ? '平行时空' : null,
  status: 'online',
  lastMessage: mock.lastMessage,
  lastMessagePreview: mock.lastMessage,
  lastMessageTime: mock.lastMessageAt,
  lastMessageAt: mock.lastMessageAt,
  unread: mock.unreadCount,
  unreadCount: mock.unreadCount,
});

export const mockGroupDetail = { status: 'active', world: { name: '澜岫' }, memberCount: 5 } as const;

const guestTrialMessagesToChatMessages = (turns: readonly GuestTrialTurn[]): ChatMessage[] =>
  turns.map(({ role, content, createdAt }, i) => ({
    id: `msg-${i}`,
    role: role === 'user' ? 'user' : 'agent',
    content,
    timestamp: createdAt,
  }));

/** The samples in place of what the service has. */
export function loadMockConversations(client: QueryClient): Conversation[] {
  const list = mockConversations.map(mockConversationToListEntry);
  for (const { id } of list)
    updateCachedMessages(client, id, () => createMessagePage(guestTrialMessagesToChatMessages(mockMessages)));
  return list;
}
