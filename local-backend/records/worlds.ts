import { say, type Text } from '../server/context.ts';
import { collection } from '../server/store.ts';

/** A setting that characters and groups share. */
export const worlds = collection<{ id: string; name: Text; intro: Text }>('worlds');

export function worldSummary(id: string | null | undefined): { id: string; name: string } | null {
  const world = worlds.get(id);
  return world ? { id: world.id, name: say(world.name) } : null;
}
