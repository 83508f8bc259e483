import { characterRoutes } from './characters.ts';
import { imageGenRoutes } from './imageGen.ts';
import { trialRoutes } from './trial.ts';

export const charactersTables = [
  // One a line, in alphabetical order.
  characterRoutes,
  imageGenRoutes,
  trialRoutes,
];
