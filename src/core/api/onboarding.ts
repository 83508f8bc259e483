import { api } from '#core/http/request.ts';

export interface OnboardingAnswers {
  gender?: string;
  birthYear?: number;
  birthMonth?: number;
  birthDay?: number;
  occupation?: string;
  occupationNodeId?: string;
  occupationPath?: string[];
  mbti?: string;
  interests?: string[];
  interestNodeIds?: string[];
  nickname?: string;
  avatarUrl?: string | null;
}

const sendForm = (form: OnboardingAnswers, commit: boolean) =>
  api.post<unknown>('/onboarding/form', {
    gender: form.gender,
    birthYear: form.birthYear,
    birthMonth: form.birthMonth,
    birthDay: form.birthDay,
    occupation: form.occupation,
    occupationNodeId: form.occupationNodeId,
    occupationPath: form.occupationPath,
    mbti: form.mbti,
    interestTags: form.interests,
    interestNodeIds: form.interestNodeIds,
    nickname: form.nickname,
    avatarUrl: form.avatarUrl ?? undefined,
    commit,
  });

export const submitOnboardingForm = (form: OnboardingAnswers) => sendForm(form, true);
export const saveOnboardingDraft = (form: OnboardingAnswers) => sendForm(form, false);
export const skipOnboarding = () => api.post<unknown>('/onboarding/skip', {});

/** The guided conversation in which a first character is found. */
export const initOnboardingSalon = (options: { mode?: 'default' | 'create_character_entry' } = {}) =>
  api.post<{ skipped?: boolean; conversationId?: string; characterId?: string }>('/onboarding/salon/init', options);

interface SalonPick {
  conversationId: string;
  selectionId: string;
  selectedPresetIds: readonly string[];
}

/** Takes the characters that were picked on a card of the guided conversation. */
export const submitSalonPick = (pick: SalonPick) =>
  api.post<{ selectedPresetNames?: string[] }>('/onboarding/salon/presets/selection', pick);
