import { characterRoutes } from './characters.ts';
import { trialRoutes } from './trial.ts';

export const charactersTables = [
  // One a line, in alphabetical order.
  characterRoutes,
  trialRoutes,
];
