import type { AgeRange } from '#auth/identityCard/cardData.ts';
import type { OnboardingAnswers } from '#core/api/onboarding.ts';
import type { OnboardingFormDraft } from './formDraft.ts';

/** What a save sends: only what has been answered. */
export type OnboardingProfilePatch = Pick<
  OnboardingAnswers,
  'gender' | 'birthYear' | 'nickname' | 'avatarUrl' | 'interests'
>;

/** The age that stands for each range. */
const ages: Record<AgeRange, number> = {
  'under-20': 19,
  '20-22': 21,
  '23-25': 24,
  '26-30': 28,
  '31-35': 33,
  '35-plus': 36,
};

export function deriveBirthYearFromAgeRange(
  range: AgeRange | null,
  year = new Date().getFullYear(),
): number | undefined {
  const age = range ? ages[range] : undefined;
  return age && year - age;
}

export const buildInterestTags = (interests: readonly string[], characterTypes: readonly string[]): string[] => [
  ...interests,
  ...characterTypes.map((type) => `角色气质:${type}`),
];

export function toProfilePatch(draft: OnboardingFormDraft): OnboardingProfilePatch {
  const { identity, personalInfo } = draft;
  const nickname = identity.displayName.trim();
  const interests = buildInterestTags(draft.interests, draft.characterTypes);
  return {
    ...(personalInfo.gender && { gender: personalInfo.gender }),
    ...(personalInfo.ageRange && { birthYear: deriveBirthYearFromAgeRange(personalInfo.ageRange) }),
    ...(nickname && { nickname }),
    ...(identity.avatarUrl && { avatarUrl: identity.avatarUrl }),
    ...(interests.length > 0 && { interests }),
  };
}
