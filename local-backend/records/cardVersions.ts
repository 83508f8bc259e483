import type { CharacterCardSnapshot } from '#core/api/admin/characterCards.ts';
import { collection } from '../server/store.ts';

export interface CardVersion {
  id: string;
  characterId: string;
  snapshot: CharacterCardSnapshot;
  importedAt: string;
}

export const cardVersions = collection<CardVersion>('card-versions', ({ characterId }) => characterId);

export const activeCardVersion = (characterId: string): CardVersion | undefined => cardVersions.of(characterId).at(-1);
