import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, recordOrNull, shape } from '#core/lib/shape.ts';

export const readMarketingPlay = shape({
  id: text,
  title: text,
  slug: text,
  status: text,
  /** A path on the application's own origin. */
  publicUrl: text,
  metrics: shape({
    sessions: numberOrZero,
    previewReady: numberOrZero,
    confirmed: numberOrZero,
    bindingReady: numberOrZero,
  }),
});
export type MarketingPlay = ReturnType<typeof readMarketingPlay>;

export interface MarketingPlayInput {
  title: string;
  slug: string;
  subtitle: string | null;
  status: 'draft' | 'published' | 'paused' | 'archived';
  moduleKey: string;
  ctaText: string;
  shareTitle: string;
  shareDescription: string | null;
  config: object;
}

export const readMarketingPlaySession = shape({
  id: text,
  status: text,
  ownerUserId: nonEmptyText,
  agentId: nonEmptyText,
  inputs: shape({
    characterName: nonEmptyText,
    background: nonEmptyText,
    relationship: nonEmptyText,
    world: nonEmptyText,
  }),
  generatedDraft: recordOrNull(shape({ characterName: nonEmptyText, summary: nonEmptyText })),
});
export type MarketingPlaySession = ReturnType<typeof readMarketingPlaySession>;
