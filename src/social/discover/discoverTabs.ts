/** The pages of the discover page, from left to right. */
export const DISCOVER_TABS = [
  { id: 'recommended', label: '发现' },
  { id: 'posts', label: '帖子' },
  { id: 'agents', label: '角色' },
  { id: 'groups', label: '群聊' },
] as const;

export type DiscoverTab = (typeof DISCOVER_TABS)[number]['id'];
