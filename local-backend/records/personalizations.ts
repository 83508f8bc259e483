import type { AgentPersonalization } from '#core/api/agents.ts';
import { collection } from '../server/store.ts';

/** What one user has laid over a character that somebody else made. Null and absent follow the character. */
interface Personalization {
  id: string;
  characterId: string;
  layer: AgentPersonalization;
}

export const personalizations = collection<Personalization>('personalizations', ({ characterId }) => characterId);

const idOf = (userId: string, characterId: string) => `${userId}/${characterId}`;

export const personalLayer = (userId: string, characterId: string): AgentPersonalization | undefined =>
  personalizations.get(idOf(userId, characterId))?.layer;

export function changePersonalLayer(userId: string, characterId: string, changes: AgentPersonalization): void {
  const layer = { ...personalLayer(userId, characterId), ...changes };
  personalizations.put({ id: idOf(userId, characterId), characterId, layer });
}
