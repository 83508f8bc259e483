import { analyticsRoutes } from './analytics.ts';
import { apiKeyRoutes } from './apiKeys.ts';
import { globalPromptRoutes } from './globalPrompts.ts';
import { imageTemplateRoutes } from './imageTemplates.ts';
import { inspectorRoutes } from './inspector.ts';
import { packageRoutes } from './packages.ts';
import { providerRoutes } from './providers.ts';
import { quotaRoutes } from './quota.ts';
import { routingRoutes } from './routing.ts';
import { searchProviderRoutes } from './searchProviders.ts';
import { toolRoutes } from './tools.ts';
import { usageRoutes } from './usage.ts';

export const adminModelsTables = [
  // One a line, in alphabetical order.
  analyticsRoutes,
  apiKeyRoutes,
  globalPromptRoutes,
  imageTemplateRoutes,
  inspectorRoutes,
  packageRoutes,
  providerRoutes,
  quotaRoutes,
  routingRoutes,
  searchProviderRoutes,
  toolRoutes,
  usageRoutes,
];
