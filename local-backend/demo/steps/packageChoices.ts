import { modelPackages, packageSelections } from '../../records/ai/packages.ts';
import { users } from '../../server/users.ts';
import { sampleUsers } from '../sampleUsers.ts';

const CHOOSERS = 9;

/** A few of the sample users have chosen a package. No staff: their own chats should follow the routing they edit. */
export function loadPackageChoices(): void {
  const offered = modelPackages.all().filter(({ enabled, vipRequired }) => enabled && !vipRequired);
  const choosers = sampleUsers()
    .filter(({ role }) => role === 'USER')
    .map(({ userHandle }) => userHandle)
    .filter((id) => users.get(id) && !packageSelections.get(id));
  for (const [index, id] of choosers.slice(0, CHOOSERS).entries()) {
    const chosen = offered[index % offered.length];
    if (chosen) packageSelections.put({ id, byScene: { 'chat.private': chosen.id } });
  }
}
