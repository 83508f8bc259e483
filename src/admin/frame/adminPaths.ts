import { withIds } from '#shell/navigation/paths.ts';

/** Where every link of the console comes from: `adminPaths.users`, `adminPaths.user(id)`. */
export const adminPaths = {
  dashboard: '/admin',

  users: '/admin/users',
  user: withIds('/admin/users/:id'),
  conversationMessages: withIds('/admin/users/:id/conversations/:conversationId/messages'),
  userPreferences: '/admin/user-preferences',
  plazaPosts: '/admin/plaza-posts',
  contentRisk: '/admin/content-risk',

  characters: '/admin/characters',
  characterImport: '/admin/characters/import',
  character: withIds('/admin/characters/:id'),
  characterAssets: withIds('/admin/characters/:id/assets'),
  characterCard: withIds('/admin/characters/:id/card'),
  characterCardVersions: withIds('/admin/characters/:id/card-versions'),
  characterCardVersion: withIds('/admin/characters/:id/card-versions/:versionId'),
  characterExport: withIds('/admin/characters/:id/export'),
  characterAgent: withIds('/admin/character-agents/:id'),
  templates: '/admin/templates',
  worldbookCollections: '/admin/worldbook-collections',
  promptModes: '/admin/prompt-modes',
  globalPrompts: '/admin/global-prompts',
  classifications: '/admin/classifications',
  stickers: '/admin/stickers',
  identityCardThemes: '/admin/identity-card-themes',

  announcements: '/admin/announcements',
  marketingPlays: '/admin/marketing-plays',
  inviteCodes: '/admin/invite-codes',
  feedbackStats: '/admin/feedback-stats',
  takeover: '/admin/takeover',

  systemModelProviders: '/admin/system-model-providers',
  modelCatalog: withIds('/admin/models/:instanceId'),
  routing: '/admin/routing',
  routingScene: withIds('/admin/routing/:taskType'),
  modelPackages: '/admin/model-packages',
  modelUserConfigs: '/admin/model-user-configs',
  agentQuota: '/admin/agent-quota',
  imageStudio: '/admin/image-studio',
  tools: '/admin/tools',
  toolPolicy: '/admin/tools/policy',
  tool: withIds('/admin/tools/:name'),

  usageStats: '/admin/usage-stats',
  agentAnalytics: '/admin/agent-analytics',
  quality: '/admin/quality',

  monitor: '/admin/monitor',
  errorMonitor: '/admin/error-monitor',
  llmTraceExplorer: '/admin/llm-trace-explorer',
  devices: '/admin/devices',
  files: '/admin/files',

  searchProviders: '/admin/search-providers',
  smtpConfig: '/admin/smtp-config',
  apiKeys: '/admin/api-keys',
  featureFlags: '/admin/feature-flags',
} as const;
