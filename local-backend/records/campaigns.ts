import type { MarketingPlayInput } from '#core/api/admin/marketingPlays.ts';
import type { Stamps } from '../server/crud.ts';
import { collection } from '../server/store.ts';

export interface Campaign extends Stamps, MarketingPlayInput {}

/** A visitor's way through a campaign, whose slug never changes. */
export interface Play {
  id: string;
  slug: string;
  ownerUserId?: string;
  input: {
    characterName?: string;
    relationship?: string;
    world?: string;
    background?: string;
    soulmateProfile?: object;
  };
  generatedDraft: { name?: string; settingPrompt?: string } | null;
}

export const campaigns = collection<Campaign>('campaigns');
export const plays = collection<Play>('plays', ({ slug }) => slug);

export const campaignAt = (slug: string): Campaign | undefined => campaigns.find((campaign) => campaign.slug === slug);
