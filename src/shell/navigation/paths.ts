/** One text for each ":name" of a pattern. */
type Segments<Pattern> = Pattern extends `${string}/:${infer Rest}` ? [string, ...Segments<Rest>] : [];

/** A function that fills the pattern's ":name" segments in order, and encodes them. */
export function withIds<Pattern extends string>(pattern: Pattern) {
  const build = (...ids: Segments<Pattern>): string =>
    ids.reduce<string>((path, id) => path.replace(/:\w+/, encodeURIComponent(id)), pattern);
  return Object.assign(build, { pattern });
}

/** Each of these must have a page in app/routes.tsx. */
export const pagePaths = {
  login: '/login',
  wechatLanding: '/wechat',
  wechatLandingEnglish: '/wechat/en',
  wechatCallback: '/wechat/callback',
  campaign: withIds('/play/:slug'),
  preRegisterForm: '/pre-register/form',
  preRegisterAccount: '/pre-register/account',
  onboardingForm: '/onboarding/form',
  onboardingSalon: '/onboarding/salon',
  onboardingPick: '/onboarding/pick',

  messages: '/messages',
  /** Takes the conversation's id, whatever the segment is called. */
  privateChat: withIds('/messages/:agentId'),
  groupChat: withIds('/chat/group/:conversationId'),
  groupMembers: withIds('/chat/group/:conversationId/members'),
  trialChat: withIds('/chat/trial/:agentId'),
  chatBackground: withIds('/chat/:conversationId/background'),
  session: withIds('/session/:sessionId'),
  sessionHistory: withIds('/conversation/:conversationId/history'),

  feed: '/feed',
  posts: '/posts',
  moments: '/moments',
  templates: '/templates',

  createCharacterEntry: '/create-character-entry',
  createWorkspace: '/create-character-workspace',
  createWorkspaceMode: withIds('/create-character-workspace/:mode'),
  createLocalCharacter: '/create-local-character',
  adopt: '/adopt',
  myCharacters: '/me/characters',
  editCharacter: withIds('/characters/:id/edit'),
  editCharacterVoice: withIds('/characters/:id/edit/voice'),
  editWorkspace: withIds('/characters/:id/edit-workspace'),
  editWorkspaceMode: withIds('/characters/:id/edit-workspace/:mode'),

  publicProfile: withIds('/p/:kind/:id'),
  agent: withIds('/agents/:agentId'),
  promptModes: withIds('/agents/:agentId/prompt-modes'),
  createPromptMode: withIds('/agents/:agentId/prompt-modes/create'),
  character: withIds('/character/:characterId'),
  characterTimeline: withIds('/character/:characterId/timeline'),
  characterNotebook: withIds('/character/:characterId/notebook'),

  profile: '/profile',
  friends: '/profile/friends',
  friendRequests: '/profile/friend-requests',
  profileSettings: '/profile/settings',
  notificationSettings: '/profile/settings/notifications',
  notifications: '/profile/notifications',
  profileQrcode: '/profile/qrcode',

  settings: '/settings',
  accountSecurity: '/settings/account-security',
  themeSettings: '/settings/theme',
  deviceSettings: '/settings/devices',
  proactiveSettings: '/settings/proactive',
  channelSettings: '/settings/channels',
  chatBackgroundSettings: '/settings/chat-background',
  apiConfig: '/api-config',
  apiConfigProviders: '/api-config/providers',
  apiConfigModels: '/api-config/models',
} as const;

/** Where every link of the user's side comes from: `paths.settings`, `paths.groupChat(id)`. */
export const paths = {
  ...pagePaths,
  home: '/',
  homeEnglish: '/en',
  entry: '/__entry',
  admin: '/admin',
  /** Has no page: the gates take a visitor from there to the sign-in. */
  register: '/register',

  loginThen: (next: string) => `${pagePaths.login}?next=${encodeURIComponent(next)}`,
  contacts: `${pagePaths.messages}?view=contacts`,
  addFriend: (handle: string) => `${pagePaths.messages}?view=contacts&add_friend=${encodeURIComponent(handle)}`,
  groupNotifications: `${pagePaths.notifications}?scope=group`,
  memberChatBackground: (conversationId: string) => `${pagePaths.chatBackground(conversationId)}?scope=member`,
} as const;

export const characterProfilePath = (characterId: string): string => paths.publicProfile('character', characterId);

/** The page of whoever sent a message; one's own is the profile. */
export function senderProfilePath(
  { kind, id }: { kind: string; id: string },
  { currentUserId }: { currentUserId?: string | null } = {},
): string {
  if (kind !== 'user') return characterProfilePath(id);
  return id === currentUserId ? paths.profile : paths.publicProfile('user', id);
}

type PagePath = (typeof pagePaths)[keyof typeof pagePaths];

/** The path of a page that takes no id. */
export type FixedPath = Extract<PagePath, string>;

/** Addresses of earlier releases: they redirect, and nothing links to them. */
type FormerPath = '/discover' | '/profile/theme' | '/api-config/characters';

/** What the route table and the route registry may name. */
export type RoutePattern = FixedPath | Exclude<PagePath, string>['pattern'] | FormerPath;
