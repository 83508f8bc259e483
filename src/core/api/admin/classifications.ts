import { filledText, numberOrNull, text, texts } from '#core/lib/read.ts';
import { amount, flag, listOf, shape } from '#core/lib/shape.ts';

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
  total: amount,
  classified: amount,
  pending: numberOrNull,
  stale: numberOrNull,
});
export type AdminClassificationList = ReturnType<typeof readClassificationList>;

const readUserPreferenceItem = shape({
  id: text,
  nickname: filledText,
  phone: filledText,
  contentDirections: texts,
  personalityTypes: texts,
  hasPreferences: flag,
});
export type AdminUserPreferenceItem = ReturnType<typeof readUserPreferenceItem>;

export const readUserPreferenceList = shape({
  items: listOf(readUserPreferenceItem),
  total: amount,
  withPreferences: amount,
});
export type AdminUserPreferenceList = ReturnType<typeof readUserPreferenceList>;

const readRecommendation = shape({
  name: text,
  score: amount,
  scoreBreakdown: shape({
    contentScore: amount,
    personalityScore: amount,
    freshnessScore: amount,
    popularityBonus: amount,
    coldStartBonus: amount,
  }),
  matchedContentDirections: texts,
  matchedPersonalities: texts,
});
export type RecommendationPreviewItem = ReturnType<typeof readRecommendation>;

export const readRecommendationPreview = shape({
  onboarding: listOf(readRecommendation),
  plaza: listOf(readRecommendation),
  publicTemplates: listOf(readRecommendation),
  error: filledText,
});
export type RecommendationPreview = ReturnType<typeof readRecommendationPreview>;
