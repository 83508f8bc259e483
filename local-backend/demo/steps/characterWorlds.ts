import * as v from 'valibot';
import { characters } from '../../records/characters.ts';
import { demoList } from '../read.ts';

/** A character lives in the world of its group. */
export function loadCharacterWorlds(): void {
  const groups = demoList('world', 'groups', v.object({ worldId: v.string(), members: v.array(v.string()) }));
  for (const { worldId, members } of groups) {
    for (const id of members) if (characters.get(id)) characters.patch(id, { worldId });
  }
}
