import { runtimeConfig } from '#core/platform/runtime.ts';

/** In mock mode the conversation screens show these samples instead of server data. */
export const MOCK_MODE = runtimeConfig.isMockMode;

const minute = 60_000;
const ago = (minutes: number) => new Date(Date.now() - minutes * minute).toISOString();

export const mockConversations = [
  {
    id: 'conv-001',
    agentId: 'mock-agent-001',
    agentName: '林深',
    agentAvatar: null,
    lastMessage: '雨停了，出来走走？',
    lastMessageAt: ago(5),
    unreadCount: 1,
  },
  {
    id: 'conv-002',
    agentId: 'mock-agent-002',
    agentName: '阿澜',
    agentAvatar: null,
    lastMessage: '那本书我读完了，明天还你。',
    lastMessageAt: ago(120),
    unreadCount: 0,
  },
];

export const mockMessages = [
  { id: 'msg-001', role: 'user', content: '你那边还在下雨吗？', createdAt: ago(10) },
  { id: 'msg-002', role: 'assistant', content: '刚停。窗外的树叶亮得像洗过一样。', createdAt: ago(9) },
  { id: 'msg-003', role: 'user', content: '真好，我想出门了。', createdAt: ago(8) },
  { id: 'msg-004', role: 'assistant', content: '雨停了，出来走走？', createdAt: ago(7) },
] as const;
