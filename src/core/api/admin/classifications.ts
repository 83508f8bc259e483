import { nonEmptyText, numberOrNull, text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

const readClassificationItem = shape({
  id: text,
  name: text,
  status: text,
  contentDirections: texts,
  personalityTypes: texts,
  roleTags: texts,
});
export type AdminClassificationItem = ReturnType<typeof readClassificationItem>;

export const readClassificationList = shape({
  items: listOf(readClassificationItem),
  total: numberOrZero,
  classified: numberOrZero,
  pending: numberOrNull,
  stale: numberOrNull,
});
export type AdminClassificationList = ReturnType<typeof readClassificationList>;

const readUserPreferenceItem = shape({
  id: text,
  nickname: nonEmptyText,
  phone: nonEmptyText,
  contentDirections: texts,
  personalityTypes: texts,
  hasPreferences: flag,
});
export type AdminUserPreferenceItem = ReturnType<typeof readUserPreferenceItem>;

export const readUserPreferenceList = shape({
  items: listOf(readUserPreferenceItem),
  total: numberOrZero,
  withPreferences: numberOrZero,
});
export type AdminUserPreferenceList = ReturnType<typeof readUserPreferenceList>;

const readRecommendation = shape({
  name: text,
  score: numberOrZero,
  scoreBreakdown: shape({
    contentScore: numberOrZero,
    personalityScore: numberOrZero,
    freshnessScore: numberOrZero,
    popularityBonus: numberOrZero,
    coldStartBonus: numberOrZero,
  }),
  matchedContentDirections: texts,
  matchedPersonalities: texts,
});
export type RecommendationPreviewItem = ReturnType<typeof readRecommendation>;

export const readRecommendationPreview = shape({
  onboarding: listOf(readRecommendation),
  plaza: listOf(readRecommendation),
  publicTemplates: listOf(readRecommendation),
  error: nonEmptyText,
});
export type RecommendationPreview = ReturnType<typeof readRecommendationPreview>;
