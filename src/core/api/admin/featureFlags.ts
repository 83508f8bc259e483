import { nonEmptyText, numberOrNull, oneOf, text, texts } from '#core/lib/read.ts';
import { flag, shape } from '#core/lib/shape.ts';

const ROLLOUT_MODES = ['off', 'whitelist', 'percentage', 'blacklist', 'all'] as const;
export type RolloutMode = (typeof ROLLOUT_MODES)[number];
export type FlagAction = 'start' | 'promote' | 'rollback' | 'archive';

export const readFeatureFlag = shape({
  key: text,
  value: flag,
  name: text,
  description: nonEmptyText,
  flagType: text,
  status: text,
  rolloutMode: (mode): RolloutMode => oneOf(ROLLOUT_MODES, mode, 'off'),
  targetSummary: text,
  owner: nonEmptyText,
  metadata: shape({ whitelist: texts, blacklist: texts, percentage: numberOrNull, cleanupAfter: nonEmptyText }),
  expiresAt: nonEmptyText,
  updatedAt: text,
  updatedBy: nonEmptyText,
});
export type FeatureFlag = ReturnType<typeof readFeatureFlag>;

export interface NewFeatureFlag {
  key: string;
  name?: string;
  description?: string;
  flagType: string;
  owner?: string;
  reason: string;
}

export interface FlagRulePayload {
  value: boolean;
  status: 'draft' | 'disabled' | 'canary' | 'ramping' | 'launched';
  metadata: { mode: RolloutMode; whitelist?: string[]; blacklist?: string[]; percentage?: number };
}

export const readFlagTargetUser = shape({
  id: text,
  nickname: nonEmptyText,
  email: nonEmptyText,
  phone: nonEmptyText,
  reason: text,
  bucket: numberOrNull,
});
export type FlagTargetUser = ReturnType<typeof readFlagTargetUser>;
