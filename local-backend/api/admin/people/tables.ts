import { agentAdminRoutes } from './agents.ts';
import { characterCardRoutes } from './characterCards.ts';
import { legacyCharacterRoutes } from './legacyCharacters.ts';
import { templateAdminRoutes } from './templates.ts';
import { userAdminRoutes } from './users.ts';
import { announcementAdminRoutes } from './announcements.ts';
import { cardThemeAdminRoutes } from './cardThemes.ts';
import { promptModeAdminRoutes } from './promptModes.ts';
import { worldbookAdminRoutes } from './worldbooks.ts';
import { stickerAdminRoutes } from './stickers.ts';
import { characterListRoutes } from './characterList.ts';

export const adminPeopleTables = [
  // One a line, in alphabetical order.
  agentAdminRoutes,
  characterCardRoutes,
  legacyCharacterRoutes,
  announcementAdminRoutes,
  cardThemeAdminRoutes,
  characterListRoutes,
  promptModeAdminRoutes,
  stickerAdminRoutes,
  templateAdminRoutes,
  userAdminRoutes,
  worldbookAdminRoutes,
];
