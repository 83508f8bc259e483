import type { RecommendationPreview, RecommendationPreviewItem } from '#core/api/admin/classifications.ts';
import { characters } from '../../../../records/characters.ts';
import { type Classification, classifications } from '../../../../records/classifications.ts';
import { publicPosts } from '../../../../records/posts.ts';
import { preferencesOf } from '../../../../records/preferences.ts';
import { isShownIn, type Template, templatesFor } from '../../../../records/templates.ts';
import { now, say } from '../../../../server/context.ts';
import { sum } from '../../../../server/lists.ts';
import type { User } from '../../../../server/users.ts';
import { directionRules, personalityRules, tagsIn } from './tagRules.ts';

const POINTS_PER_DIRECTION = 2;
const POINTS_PER_PERSONALITY = 1.5;
const FRESH_FOR_MS = 30 * 24 * 60 * 60 * 1000;
/** With fewer claims a template gets a push, so that it is seen at all. */
const COLD_START_CLAIMS = 10;

const rounded = (score: number): number => Math.round(score * 100) / 100;

type Tags = Pick<Classification, 'contentDirections' | 'personalityTypes'>;

/** The user's answers in the tags that templates are classified by. */
function tagsLikedBy(user: User): Tags {
  const { contentDirections, personalityTypes } = preferencesOf(user);
  return {
    contentDirections: tagsIn(contentDirections, directionRules),
    personalityTypes: tagsIn(personalityTypes, personalityRules),
  };
}

/** Nothing for a template that shares no tag with the user. It is as fresh as its character, unless a time is given. */
function rate(liked: Tags, template: Template, freshSince?: string): RecommendationPreviewItem[] {
  const { name, createdAt } = characters.need(template.characterId);
  const { contentDirections = [], personalityTypes = [] } = classifications.get(template.id) ?? {};
  const matchedContentDirections = liked.contentDirections.filter((tag) => contentDirections.includes(tag));
  const matchedPersonalities = liked.personalityTypes.filter((tag) => personalityTypes.includes(tag));
  if (!matchedContentDirections.length && !matchedPersonalities.length) return [];
  const age = now() - Date.parse(freshSince ?? createdAt);
  const scoreBreakdown = {
    contentScore: POINTS_PER_DIRECTION * matchedContentDirections.length,
    personalityScore: POINTS_PER_PERSONALITY * matchedPersonalities.length,
    freshnessScore: rounded(Math.max(0, 1 - age / FRESH_FOR_MS)),
    popularityBonus: rounded(Math.min(1, Math.log10(1 + template.claimCount) / 4)),
    coldStartBonus: template.claimCount < COLD_START_CLAIMS ? 0.5 : 0,
  };
  const score = rounded(sum(Object.values(scoreBreakdown)));
  return [{ name: say(name), score, scoreBreakdown, matchedContentDirections, matchedPersonalities }];
}

const bestFirst = (items: RecommendationPreviewItem[]) => items.toSorted((a, b) => b.score - a.score);

export function recommendTo(user: User): RecommendationPreview {
  if (!preferencesOf(user).hasPreferences)
    return { onboarding: [], plaza: [], publicTemplates: [], error: '该用户未设置偏好' };
  const liked = tagsLikedBy(user);
  const offered = templatesFor();
  const feed = publicPosts();
  const ratedIn = (place: string) =>
    offered.flatMap((template) => (isShownIn(place, template) ? rate(liked, template) : []));
  const ratedByLatestPost = offered.flatMap((template) => {
    const latestPost = feed.find(({ author }) => author.id === template.characterId);
    return latestPost ? rate(liked, template, latestPost.createdAt) : [];
  });
  return {
    onboarding: bestFirst(ratedIn('onboarding')),
    publicTemplates: bestFirst(ratedIn('public')),
    plaza: bestFirst(ratedByLatestPost),
    error: null,
  };
}
