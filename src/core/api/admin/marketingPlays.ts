import { filledText, text } from '#core/lib/read.ts';
import { amount, recordOrNull, shape } from '#core/lib/shape.ts';

export const readMarketingPlay = shape({
  id: text,
  title: text,
  slug: text,
  status: text,
  /** A path on the application's own origin. */
  publicUrl: text,
  metrics: shape({ sessions: amount, previewReady: amount, confirmed: amount, bindingReady: amount }),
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
  ownerUserId: filledText,
  agentId: filledText,
  inputs: shape({ characterName: filledText, background: filledText, relationship: filledText, world: filledText }),
  generatedDraft: recordOrNull(shape({ characterName: filledText, summary: filledText })),
});
export type MarketingPlaySession = ReturnType<typeof readMarketingPlaySession>;
