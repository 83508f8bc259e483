import { agentAdminRoutes } from './agents.ts';
import { announcementAdminRoutes } from './announcements.ts';
import { cardThemeAdminRoutes } from './cardThemes.ts';
import { characterCardRoutes } from './characterCards.ts';
import { characterListRoutes } from './characterList.ts';
import { contentRiskRoutes } from './contentRisk/routes.ts';
import { feedAdminRoutes } from './feed.ts';
import { legacyCharacterRoutes } from './legacyCharacters.ts';
import { promptModeAdminRoutes } from './promptModes.ts';
import { classificationRoutes } from './recommendations/routes.ts';
import { stickerAdminRoutes } from './stickers.ts';
import { takeoverRoutes } from './takeover.ts';
import { templateAdminRoutes } from './templates.ts';
import { userAdminRoutes } from './users.ts';
import { worldbookAdminRoutes } from './worldbooks.ts';

export const adminPeopleTables = [
  // One a line, in alphabetical order.
  agentAdminRoutes,
  announcementAdminRoutes,
  cardThemeAdminRoutes,
  characterCardRoutes,
  characterListRoutes,
  classificationRoutes,
  contentRiskRoutes,
  feedAdminRoutes,
  legacyCharacterRoutes,
  promptModeAdminRoutes,
  stickerAdminRoutes,
  takeoverRoutes,
  templateAdminRoutes,
  userAdminRoutes,
  worldbookAdminRoutes,
];
