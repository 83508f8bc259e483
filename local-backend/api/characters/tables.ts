import { characterRoutes } from './characters.ts';
import { draftRoutes } from './drafts.ts';
import { editingRoutes } from './editing.ts';
import { imageGenRoutes } from './imageGen.ts';
import { trialRoutes } from './trial.ts';

export const charactersTables = [
  // One a line, in alphabetical order.
  characterRoutes,
  draftRoutes,
  editingRoutes,
  imageGenRoutes,
  trialRoutes,
];
