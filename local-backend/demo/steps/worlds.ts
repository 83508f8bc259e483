import * as v from 'valibot';
import { conversations } from '../../records/conversations.ts';
import { worlds } from '../../records/worlds.ts';
import { demoList, demoText } from '../read.ts';

export function loadWorlds(): void {
  for (const world of demoList('world', 'worlds', v.object({ id: v.string(), name: demoText, intro: demoText }))) {
    worlds.put(world);
  }
  for (const { id, worldId } of demoList('world', 'groups', v.object({ id: v.string(), worldId: v.string() }))) {
    // A data folder that has been in use may have lost the group.
    if (conversations.get(id)) conversations.patch(id, { worldId });
  }
}
