/** flow and admin pages stand outside the main shell; a primary page is a tab root; stack and modal pages lie above. */
export type RouteKind = 'flow' | 'admin' | 'primary' | 'stack' | 'modal';

/** What a desktop shows above the page: nothing (the page has a header of its own), its title, or title and logout. */
type DesktopHeader = 'none' | 'title' | 'logout';

export interface RouteMeta {
  id: string;
  kind: RouteKind;
  /** Nesting under the tab root. */
  depth: number;
  /** Chinese in both languages; empty when the path has none. */
  title: string;
  /** Where "back" leads when there is no history. */
  fallbackPath?: string;
  header: DesktopHeader;
  match: (pathname: string) => boolean;
}

type Row = [
  id: string,
  /** ":x" stands for one segment, a final "*" for any rest. */
  paths: string | string[],
  kind: RouteKind,
  depth: number,
  title: string,
  fallbackPath?: string,
  header?: DesktopHeader,
];

/** The first row that accepts a path describes it. */
const rows: Row[] = [
  ['login', '/login', 'flow', 0, '登录'],
  ['onboarding', ['/onboarding', '/onboarding/*'], 'flow', 0, '新手引导'],
  ['admin', '/admin*', 'admin', 0, 'Admin'],
  ['messages', '/messages', 'primary', 0, '消息'],
  ['desk', '/desk', 'primary', 0, '桌面'],
  ['feed', '/feed', 'primary', 0, '发现'],
  ['discover', ['/discover', '/posts'], 'primary', 0, '发现'],
  ['moments', '/moments', 'stack', 1, '朋友圈', '/feed'],
  ['profile', '/profile', 'primary', 0, '我的'],
  ['my-characters', '/me/characters', 'stack', 1, '我的角色', '/profile'],
  ['contacts', '/contacts', 'stack', 1, '通讯录', '/messages'],
  ['create-character-entry', '/create-character-entry', 'primary', 0, '创建角色'],
  ['create-character-workspace', '/create-character-workspace', 'primary', 0, '创建角色'],
  [
    'create-character-workspace-mode',
    '/create-character-workspace/*',
    'modal',
    1,
    '创建角色',
    '/create-character-workspace',
    'none',
  ],
  ['private-chat', '/messages/:x', 'stack', 1, '对话', '/messages', 'none'],
  ['group-chat', '/chat/group/:x', 'stack', 1, '群聊', '/messages', 'none'],
  ['group-members', '/chat/group/:x/members', 'stack', 2, '成员列表', '/messages', 'none'],
  ['world', ['/world', '/world/:x'], 'stack', 1, '世界详情', '/my-worlds'],
  ['my-worlds', '/my-worlds', 'stack', 1, '你的世界', '/messages'],
  ['profile-settings', '/profile/settings', 'stack', 1, '个人设置', '/profile', 'logout'],
  ['profile-qrcode', '/profile/qrcode', 'stack', 1, '我的二维码', '/profile'],
  [
    'profile-notification-settings',
    '/profile/settings/notifications',
    'stack',
    2,
    '通知设置',
    '/profile/settings',
    'logout',
  ],
  ['profile-notifications', '/profile/notifications', 'stack', 1, '通知', '/profile', 'none'],
  ['profile-friend-requests', '/profile/friend-requests', 'stack', 1, '好友请求', '/profile', 'none'],
  ['profile-friends', '/profile/friends', 'stack', 1, 'AI 好友', '/profile', 'logout'],
  ['user-profile', '/users/:x', 'stack', 1, '真人主页', '/feed'],
  ['settings', '/settings', 'stack', 1, '设置', '/profile', 'logout'],
  ['settings-theme', '/settings/theme', 'stack', 2, '主题', '/settings'],
  ['settings-devices', '/settings/devices', 'stack', 2, '设备详情', '/settings', 'logout'],
  ['recharge', ['/recharge', '/energy'], 'stack', 1, '用户额度充值', '/profile'],
  ['api-config', '/api-config', 'stack', 1, '模型设置', '/profile', 'logout'],
  ['api-config-providers', '/api-config/providers', 'stack', 2, '我的服务商', '/api-config', 'logout'],
  ['api-config-models', '/api-config/models', 'stack', 2, 'Agent 模型套餐', '/api-config', 'logout'],
  ['api-config-characters', '/api-config/characters', 'stack', 2, 'Agent 模型套餐', '/api-config', 'logout'],
  ['adopt', '/adopt', 'stack', 1, '创建角色', '/profile'],
  ['character-edit', '/characters/:x/edit', 'stack', 2, '编辑 Agent', '/profile'],
  ['character-voice-edit', '/characters/:x/edit/voice', 'stack', 3, '声音', '/profile'],
  [
    'character-edit-workspace',
    ['/characters/:x/edit-workspace', '/characters/:x/edit-workspace/:y'],
    'stack',
    2,
    '编辑角色',
    '/profile',
    'none',
  ],
  ['agent-detail', ['/agents/:x', '/character/:x'], 'stack', 1, '角色详情', '/profile'],
  ['agent-timeline', '/character/:x/timeline', 'stack', 2, '角色时间线', '/profile'],
  ['agent-notebook', '/character/:x/notebook', 'stack', 2, 'TA的小本本', '/profile'],
  ['agent-prompt-modes', '/agents/:x/prompt-modes', 'stack', 2, '提示词模式', '/messages'],
  ['agent-prompt-modes-create', '/agents/:x/prompt-modes/create', 'stack', 3, '创建模式', '/messages'],
  ['session-history', '/conversation/:x/history', 'stack', 2, '会话历史', '/messages'],
  ['profile-page', ['/p/character/:x', '/p/user/:x'], 'stack', 1, '资料', '/messages'],
  ['session-chat', '/session/:x', 'stack', 1, '模式场景', '/messages'],
];

const toPattern = (path: string) => `${path.replace(/:\w+/g, '[^/]+').replace('*', '.*')}`;

export const ROUTE_REGISTRY: readonly RouteMeta[] = rows.map(
  ([id, paths, kind, depth, title, fallbackPath, header = kind === 'primary' ? 'none' : 'title']) => {
    const pattern = new RegExp(`^(${[paths].flat().map(toPattern).join('|')})$`);
    return { id, kind, depth, title, fallbackPath, header, match: (pathname) => pattern.test(pathname) };
  },
);

/** Pages without a row: most bring a header of their own to the desktop. */
const unknownRoute: RouteMeta = {
  id: 'unknown',
  kind: 'stack',
  depth: 1,
  title: '',
  header: 'none',
  match: () => true,
};

export const resolveRouteMeta = (pathname: string): RouteMeta =>
  ROUTE_REGISTRY.find((route) => route.match(pathname)) ?? unknownRoute;
