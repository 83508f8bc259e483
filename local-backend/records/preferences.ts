import type { User } from '../server/users.ts';

/** The questionnaire sends the kinds of character that a user likes among the interests, behind this. */
export const PERSONALITY_PREFIX = '角色气质:';

export function preferencesOf({ interestTags = [] }: User) {
  const isPersonality = (tag: string) => tag.startsWith(PERSONALITY_PREFIX);
  return {
    contentDirections: interestTags.filter((tag) => !isPersonality(tag)),
    personalityTypes: interestTags.filter(isPersonality).map((tag) => tag.slice(PERSONALITY_PREFIX.length)),
    hasPreferences: interestTags.length > 0,
  };
}
