import { collection } from '../server/store.ts';
import { promptModes } from './promptModes.ts';

/** A mode that one user has installed on a character: it holds for their own chats with it only. */
export interface Binding {
  id: string;
  userId: string;
  characterId: string;
  promptModeId: string;
  enabled: boolean;
}

export const promptModeBindings = collection<Binding>('prompt-mode-bindings', ({ characterId }) => characterId);

/** Each binding with its mode, in the order of installing. One whose mode staff have deleted is left out. */
export const installedModes = (userId: string, characterId: string) =>
  promptModeBindings.of(characterId).flatMap((binding) => {
    const mode = promptModes.get(binding.promptModeId);
    return binding.userId === userId && mode ? { binding, mode } : [];
  });
