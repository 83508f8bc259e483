import { fileRoutes } from './files.ts';
import { siteRoutes, newsRoutes } from './site.ts';

export const coreTables = [
  // One a line, in alphabetical order.
  fileRoutes,
  newsRoutes,
  siteRoutes,
];
