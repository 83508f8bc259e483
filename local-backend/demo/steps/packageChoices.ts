import { modelPackages, packageSelections } from '../../records/ai/packages.ts';
import { users } from '../../records/users.ts';
import { sampleUsers } from '../sampleUsers.ts';

const CHOOSERS = 9;

/** A few of the sample users have chosen a package for their private chats. */
export function loadPackageChoices(): void {
  const offered = modelPackages.all().filter(({ enabled, vipRequired }) => enabled && !vipRequired);
  const choosers = sampleUsers()
    .map(({ userHandle }) => userHandle)
    .filter((id) => users.get(id) && !packageSelections.get(id));
  for (const [index, id] of choosers.slice(0, CHOOSERS).entries()) {
    const chosen = offered[index % offered.length];
    if (chosen) packageSelections.put({ id, byScene: { 'chat.private': chosen.id } });
  }
}
