export interface DebugContext {
  kind: 'conversation' | 'character' | 'none';
  conversationId: string | null;
  characterId: string | null;
  label: string;
  emptyHint: string;
}

const NO_CONTEXT: DebugContext = {
  kind: 'none',
  conversationId: null,
  characterId: null,
  label: '当前上下文',
  emptyHint: '当前页面没有可绑定的运行上下文，切到全局查看所有调用。',
};

const CHATS = [
  { path: /^\/messages\/([^/]+)$/, label: '当前私聊', emptyHint: '当前私聊尚未建立可用会话，上下文筛选暂不可用。' },
  {
    path: /^\/chat\/group\/([^/]+)(?:\/members)?$/,
    label: '当前群聊',
    emptyHint: '当前群聊缺少 conversationId，上下文筛选暂不可用。',
  },
];

const CHARACTER_PATH = /^\/character\/([^/]+)(?:\/timeline|\/notebook)?$/;

/** The conversation or the character that the page beside the panel is about. */
export function resolveDebugContext(pathname: string, activeConversationId: string | null): DebugContext {
  for (const { path, ...texts } of CHATS) {
    const id = path.exec(pathname)?.[1];
    if (id) return { kind: 'conversation', conversationId: activeConversationId || id, characterId: null, ...texts };
  }
  const characterId = CHARACTER_PATH.exec(pathname)?.[1];
  return characterId
    ? { kind: 'character', conversationId: null, characterId, label: '当前角色', emptyHint: '' }
    : NO_CONTEXT;
}
