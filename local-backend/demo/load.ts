import { hashPassword } from '../server/secrets.ts';
import { settings } from '../server/settings.ts';
import { collection } from '../server/store.ts';
import { type User, users } from '../server/users.ts';
import { loadActivity } from './steps/activity.ts';
import { loadCalls } from './steps/calls.ts';
import { loadCharacterWorlds } from './steps/characterWorlds.ts';
import { loadFeed } from './steps/feed.ts';
import { convertFileAddresses } from './steps/fileAddresses.ts';
import { loadImageTemplates } from './steps/imageTemplates.ts';
import { loadKeys } from './steps/keys.ts';
import { loadLibrary } from './steps/library.ts';
import { loadLife, loadNotices, loadPromptModeBindings } from './steps/life.ts';
import { loadMemories } from './steps/memories.ts';
import { loadMessenger } from './steps/messenger.ts';
import { loadModels } from './steps/models.ts';
import { loadModeration } from './steps/moderation.ts';
import { loadCampaign, loadFeatureFlags, loadFeedback } from './steps/operations.ts';
import { loadPackageChoices } from './steps/packageChoices.ts';
import { loadPeople } from './steps/people.ts';
import { loadSmtp } from './steps/smtp.ts';
import { loadToolsAndQuota } from './steps/toolsAndQuota.ts';
import { loadVoices } from './steps/voices.ts';
import { loadWorlds } from './steps/worlds.ts';

/**
 * Each runs once for a data folder, in this order, so a folder of an earlier version gains the new ones at its next
 * start. A step keeps its name for good, and expects that people have changed or deleted what earlier ones made. It
 * waits for nothing once it has begun to write, so that it is stored as a whole.
 */
const steps: Readonly<Record<string, () => void | Promise<void>>> = {
  messenger: loadMessenger,
  worlds: loadWorlds,
  voices: loadVoices,
  imageTemplates: loadImageTemplates,
  feed: loadFeed,
  people: loadPeople,
  activity: loadActivity,
  models: loadModels,
  calls: loadCalls,
  characterWorlds: loadCharacterWorlds,
  library: loadLibrary,
  life: loadLife,
  notices: loadNotices,
  promptModeBindings: loadPromptModeBindings,
  memories: loadMemories,
  toolsAndQuota: loadToolsAndQuota,
  smtp: loadSmtp,
  campaign: loadCampaign,
  featureFlags: loadFeatureFlags,
  feedback: loadFeedback,
  moderation: loadModeration,
  keys: loadKeys,
  packageChoices: loadPackageChoices,
  fileAddresses: convertFileAddresses,
};

const doneSteps = collection<{ id: string }>('demo-steps');

export async function loadDemo(): Promise<void> {
  // The first version didn't record its one step.
  if (users.all().length > 0) doneSteps.put({ id: 'messenger' });
  for (const [id, run] of Object.entries(steps)) {
    if (doneSteps.get(id) || doneSteps.damagedIds.has(id)) continue;
    await run();
    doneSteps.put({ id });
  }
}

/** Gives the demo accounts the password of the settings, unless somebody has chosen another one. */
export async function setDemoPasswords(): Promise<User[]> {
  const accounts = users.all().filter(({ demo }) => demo);
  return Promise.all(
    accounts.map(async ({ id }) => users.patch(id, { passwordHash: await hashPassword(settings.demoPassword) })),
  );
}
