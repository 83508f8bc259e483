import { Navigate, Outlet, useRoutes } from 'react-router';
import { paths } from '#shell/navigation/paths.ts';
import { redirect, type RouteTable, toRouteObjects, unbuilt } from './routeTable.tsx';
import { usePreloadOnHover } from './usePreloadOnHover.ts';

/** The pages of the console, below "/admin". The whole table is loaded with the first of them. */
const adminPages: RouteTable = {
  '': unbuilt('AdminDashboard'),
  users: unbuilt('AdminUsers'),
  'users/:id': unbuilt('AdminUserDetail'),
  'users/:id/conversations/:conversationId/messages': unbuilt('AdminConversationMessages'),
  'plaza-posts': unbuilt('PlazaPosts'),
  monitor: unbuilt('AdminMonitor'),
  quality: unbuilt('AdminQualityDashboard'),
  'content-risk': unbuilt('AdminContentRisk'),
  'image-studio': unbuilt('AdminImageStudio'),
  'system-model-providers': unbuilt('SystemModelProviders'),
  'provider-instances': redirect('/admin/system-model-providers'),
  routing: unbuilt('ModelRouting'),
  'routing/:taskType': unbuilt('ModelRoutingDetail'),
  'model-packages': unbuilt('ModelPackages'),
  'model-user-configs': unbuilt('ModelUserConfigs'),
  'usage-stats': unbuilt('ModelUsage'),
  'agent-analytics': unbuilt('AgentAnalytics'),
  'agent-quota': unbuilt('AgentQuotaPolicies'),
  'models/:instanceId': unbuilt('ModelCatalog'),
  characters: unbuilt('AdminCharacters'),
  'characters/import': unbuilt('AdminCharacterImport'),
  'characters/:id': unbuilt('AdminCharacterDetail'),
  'characters/:id/assets': unbuilt('AdminCharacterAssets'),
  'characters/:id/card': unbuilt('AdminCharacterCardCurrent'),
  'characters/:id/card-versions': unbuilt('AdminCharacterCardVersions'),
  'characters/:id/card-versions/:versionId': unbuilt('AdminCharacterCardVersionDetail'),
  'character-agents/:id': unbuilt('AdminCharacterAgentDetail'),
  'characters/:id/export': unbuilt('AdminCharacterExport'),
  'worldbook-collections': unbuilt('AdminWorldbookCollections'),
  'prompt-modes': unbuilt('AdminPromptModes'),
  'global-prompts': unbuilt('AdminGlobalPrompts'),
  classifications: unbuilt('AdminClassifications'),
  'user-preferences': unbuilt('AdminUserPreferences'),
  templates: unbuilt('AdminTemplates'),
  stickers: unbuilt('AdminStickers'),
  'identity-card-themes': unbuilt('AdminIdentityCardThemes'),
  files: unbuilt('AdminFiles'),
  'error-monitor': unbuilt('AdminErrorMonitor'),
  'llm-trace-explorer': unbuilt('AdminLlmTraceExplorer'),
  devices: unbuilt('AdminDevices'),
  announcements: unbuilt('AdminAnnouncements'),
  'marketing-plays': unbuilt('AdminMarketingPlays'),
  'invite-codes': unbuilt('AdminInviteCodes'),
  'api-keys': unbuilt('AdminApiKeys'),
  'analytics-monitor': redirect('/admin'),
  'feedback-stats': unbuilt('AdminFeedbackStats'),
  tools: unbuilt('AdminTools'),
  'tools/policy': unbuilt('AdminToolPolicy'),
  'tools/:name': unbuilt('AdminToolDetail'),
  'search-providers': unbuilt('SearchProviders'),
  'smtp-config': unbuilt('AdminSmtpConfig'),
  'feature-flags': unbuilt('AdminFeatureFlags'),
  takeover: unbuilt('AdminTakeover'),
};

// The console's frame will take the place of the plain outlet.
const routes = [
  { element: <Outlet />, children: toRouteObjects(adminPages) },
  { path: '*', element: <Navigate to={paths.messages} replace /> },
];

export function AdminRoutes() {
  usePreloadOnHover(adminPages, paths.admin);
  return useRoutes(routes);
}
