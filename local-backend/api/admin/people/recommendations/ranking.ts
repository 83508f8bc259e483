import type { RecommendationPreview, RecommendationPreviewItem } from '#core/api/admin/classifications.ts';
import { characters } from '../../../../records/characters.ts';
import { classifications } from '../../../../records/classifications.ts';
import { publicPosts } from '../../../../records/posts.ts';
import { preferencesOf } from '../../../../records/preferences.ts';
import { isShownIn, type Template, templatesFor } from '../../../../records/templates.ts';
import type { User } from '../../../../records/users.ts';
import { now, say } from '../../../../server/context.ts';
import { sum } from '../../../../server/lists.ts';
import { directionRules, personalityRules, tagsIn } from './tagRules.ts';

const POINTS_PER_DIRECTION = 2;
const POINTS_PER_PERSONALITY = 1.5;
const FRESH_FOR_MS = 30 * 24 * 60 * 60 * 1000;
/** With fewer claims a template gets a push, so that it is seen at all. */
const COLD_START_CLAIMS = 10;

const rounded = (score: number): number => Math.round(score * 100) / 100;

/** Nothing for a template that shares no tag with the user. It is as fresh as its character, unless a time is given. */
function rate(user: User, { id, characterId, claimCount }: Template, freshSince?: string): RecommendationPreviewItem[] {
  const { name, createdAt } = characters.need(characterId);
  const { contentDirections = [], personalityTypes = [] } = classifications.get(id) ?? {};
  const liked = preferencesOf(user);
  const matchedContentDirections = tagsIn(liked.contentDirections, directionRules).filter((tag) =>
    contentDirections.includes(tag),
  );
  const matchedPersonalities = tagsIn(liked.personalityTypes, personalityRules).filter((tag) =>
    personalityTypes.includes(tag),
  );
  if (!matchedContentDirections.length && !matchedPersonalities.length) return [];
  const age = now() - Date.parse(freshSince ?? createdAt);
  const scoreBreakdown = {
    contentScore: POINTS_PER_DIRECTION * matchedContentDirections.length,
    personalityScore: POINTS_PER_PERSONALITY * matchedPersonalities.length,
    freshnessScore: rounded(Math.max(0, 1 - age / FRESH_FOR_MS)),
    popularityBonus: rounded(Math.min(1, Math.log10(1 + claimCount) / 4)),
    coldStartBonus: claimCount < COLD_START_CLAIMS ? 0.5 : 0,
  };
  const score = rounded(sum(Object.values(scoreBreakdown)));
  return [{ name: say(name), score, scoreBreakdown, matchedContentDirections, matchedPersonalities }];
}

export function recommendTo(user: User): RecommendationPreview {
  if (!preferencesOf(user).hasPreferences)
    return { onboarding: [], plaza: [], publicTemplates: [], error: '该用户未设置偏好' };
  const feed = publicPosts();
  const ranked = (rateOne: (template: Template) => RecommendationPreviewItem[]) =>
    templatesFor()
      .flatMap(rateOne)
      .toSorted((a, b) => b.score - a.score);
  return {
    onboarding: ranked((template) => (isShownIn('onboarding', template) ? rate(user, template) : [])),
    publicTemplates: ranked((template) => (isShownIn('public', template) ? rate(user, template) : [])),
    plaza: ranked((template) => {
      const latestPost = feed.find(({ author }) => author.id === template.characterId);
      return latestPost ? rate(user, template, latestPost.createdAt) : [];
    }),
    error: null,
  };
}
