import * as v from 'valibot';
import type { AdminCharacterRow } from '#core/api/admin/characterList.ts';
import type { AdminPagedList } from '#core/api/admin/lists.ts';
import { characters } from '../../../records/characters.ts';
import { worldSummary } from '../../../records/worlds.ts';
import { say } from '../../../server/context.ts';
import { includesSearch, matchesFilter } from '../../../server/lists.ts';
import { numberedPage, pageParams } from '../../../server/paging.ts';
import { staffRoutes } from '../../../server/router.ts';

const optionalText = v.optional(v.string());
const Filters = v.object({ ...pageParams, q: optionalText, worldId: optionalText, ownerId: optionalText });

export const characterListRoutes = staffRoutes({
  'GET /v1/admin/characters': ({ readQuery }): AdminPagedList<AdminCharacterRow> => {
    const { q, worldId, ownerId, ...page } = readQuery(Filters);
    const found = characters
      .all()
      .filter(
        (each) =>
          matchesFilter(worldId, each.worldId) &&
          matchesFilter(ownerId, each.ownerId) &&
          includesSearch(q, each.id, each.name),
      )
      .map(({ id, name, avatarUrl, ...character }) => ({
        id,
        name: say(name),
        avatarUrl,
        world: worldSummary(character.worldId) ?? null,
      }));
    return numberedPage(found, page);
  },
});
